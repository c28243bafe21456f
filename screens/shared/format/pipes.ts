import { Pipe, type PipeTransform } from '@angular/core';
import { formatDay, formatDayTime } from './dates';
import { otherThan } from './names';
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

@Pipe({ name: 'otherThan' })
export class OtherThanPipe implements PipeTransform {
  readonly transform = otherThan;
}

@Pipe({ name: 'day' })
export class DayPipe implements PipeTransform {
  readonly transform = formatDay;
}

@Pipe({ name: 'dayTime' })
export class DayTimePipe implements PipeTransform {
  readonly transform = formatDayTime;
}
