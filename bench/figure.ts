export type BareOperation = 'read' | 'transaction';

/** Each is held against the median on the large shop. */
export type Target =
  | { under: number }
  | { atLeast: number }
  | { timesSmall: number }
  /** Of the figure's bare operation. */
  | { timesBare: number };

/** What a group measured of one operation on one shop. */
export interface Figure {
  name: string;
  samples: number[];
  /** Milliseconds when absent. */
  unit?: 'a second' | 'MB';
  /** The bare SQLite operation to compare it with. */
  bare?: BareOperation;
  targets: Target[];
}

/** What a file in `groups/` exports. It is handed the application-data folder of a copy, which it may spoil. */
export type Measure = (folder: string) => Promise<Figure[]>;

export function percentile(samples: readonly number[], rank: number): number {
  const sorted = samples.toSorted((first, second) => first - second);
  return sorted[Math.ceil((sorted.length * rank) / 100) - 1] ?? NaN;
}

export function median(samples: readonly number[]): number {
  return percentile(samples, 50);
}

/** What each sample takes beyond the usual time of the baseline. */
export function addedTo(baseline: readonly number[], samples: readonly number[]): number[] {
  const usual = median(baseline);
  return samples.map((sample) => sample - usual);
}
