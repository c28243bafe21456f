import { styleText } from 'node:util';
import type { BareTimes } from './bare-sqlite.ts';
import { type Figure, median, percentile, type Target } from './figure.ts';

const HEADINGS = ['Large median', 'p99', 'Small median', 'p99', '× small', '× bare'];
const NAME_WIDTH = 42;
const CELL_WIDTH = 13;
const SHORT_UNITS = { ms: ' ms', MB: ' MB', 'a second': '/s' };

interface Ratios {
  toSmall: number | undefined;
  toBare: number | undefined;
}

/** Prints each figure beside its targets as the groups finish, and remembers the misses. */
export class Report {
  readonly missed: string[] = [];
  private readonly bare: BareTimes;

  constructor(bare: BareTimes) {
    this.bare = bare;
    printHeadings('Bare SQLite', ['Median', 'p99']);
    printRow('Indexed read among 500,000 rows', spread({ samples: bare.read }));
    printRow('Transaction of 30 inserts', spread({ samples: bare.transaction }));
  }

  addGroup(title: string, onLarge: Figure[], onSmall: Figure[]): void {
    printHeadings(title, HEADINGS, 'Target');
    for (const figure of onLarge) {
      const small = onSmall.find(({ name }) => name === figure.name);
      const ratios = {
        toSmall: small && median(figure.samples) / median(small.samples),
        toBare: figure.bare && median(figure.samples) / median(this.bare[figure.bare]),
      };
      const cells = [...spread(figure), ...spread(small), rounded(ratios.toSmall), rounded(ratios.toBare)];
      const verdicts = figure.targets.map((target) => this.judge(figure, target, ratios));
      printRow(figure.name, cells, verdicts.join('; '));
    }
  }

  private judge(figure: Figure, target: Target, ratios: Ratios): string {
    const { wording, isMet } = compare(figure, target, ratios);
    if (!isMet) {
      this.missed.push(`${figure.name} (${wording})`);
    }
    return `${wording}: ${isMet ? styleText('green', 'met') : styleText('red', 'MISSED')}`;
  }
}

function compare(figure: Figure, target: Target, { toSmall = NaN, toBare = NaN }: Ratios) {
  const value = median(figure.samples);
  if ('under' in target) {
    return { wording: `under ${withUnit(target.under, figure)}`, isMet: value < target.under };
  }
  if ('atLeast' in target) {
    return { wording: `at least ${withUnit(target.atLeast, figure)}`, isMet: value >= target.atLeast };
  }
  if ('timesSmall' in target) {
    return { wording: `at most ${target.timesSmall} × small`, isMet: toSmall <= target.timesSmall };
  }
  return { wording: `at most ${target.timesBare} bare ${figure.bare}s`, isMet: toBare <= target.timesBare };
}

function spread(figure: Pick<Figure, 'samples' | 'unit'> | undefined): string[] {
  if (!figure) {
    return ['', ''];
  }
  const { samples } = figure;
  return [withUnit(median(samples), figure), samples.length > 1 ? withUnit(percentile(samples, 99), figure) : ''];
}

function withUnit(value: number, { unit }: Pick<Figure, 'unit'>): string {
  return rounded(value) + SHORT_UNITS[unit ?? 'ms'];
}

function rounded(value: number | undefined): string {
  return value?.toLocaleString('en-US', { maximumSignificantDigits: 3 }) ?? '';
}

function printHeadings(title: string, headings: string[], last = ''): void {
  console.log(`\n${styleText('bold', row(title, headings, last))}`);
}

function printRow(name: string, cells: string[], last = ''): void {
  console.log(row(`  ${name}`, cells, last));
}

function row(first: string, cells: string[], last: string): string {
  return `${first.padEnd(NAME_WIDTH)}${cells.map((cell) => cell.padStart(CELL_WIDTH)).join('')}   ${last}`.trimEnd();
}
