import { Pipe, type PipeTransform } from '@angular/core';
import { formatDay, formatDayTime } from './dates';
import { countOf, formatMoney, formatNumber } from './numbers';

@Pipe({ name: 'money' })
export class MoneyPipe implements PipeTransform {
  readonly transform = formatMoney;
}

@Pipe({ name: 'grouped' })
export class GroupedPipe implements PipeTransform {
  readonly transform = formatNumber;
}

@Pipe({ name: 'countOf' })
export class CountOfPipe implements PipeTransform {
  readonly transform = countOf;
}

/** A text, or nothing where it would only repeat another: a simple article's variant is named like the article. */
@Pipe({ name: 'otherThan' })
export class OtherThanPipe implements PipeTransform {
  transform(text: string, other: string): string {
    return text === other ? '' : text;
  }
}

@Pipe({ name: 'day' })
export class DayPipe implements PipeTransform {
  readonly transform = formatDay;
}

@Pipe({ name: 'dayTime' })
export class DayTimePipe implements PipeTransform {
  readonly transform = formatDayTime;
}
