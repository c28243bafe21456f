/** One run in milliseconds. Work that answers a promise is timed until it settles. */
export async function timeOnce(work: () => unknown): Promise<number> {
  const startedAt = performance.now();
  const answer = work();
  if (answer instanceof Promise) {
    await answer;
  }
  return performance.now() - startedAt;
}

/** The times of so many runs, after a tenth as many to warm up. `prepare` is not timed. */
export async function timeEach<Input>(
  runs: number,
  prepare: (run: number) => Input,
  work: (input: Input) => unknown,
): Promise<number[]> {
  const samples: number[] = [];
  for (let run = 0; run < Math.floor(runs * 1.1); run += 1) {
    const input = prepare(run);
    samples.push(await timeOnce(() => work(input)));
  }
  return samples.slice(-runs);
}

export function timeRuns(runs: number, work: () => unknown): Promise<number[]> {
  return timeEach(runs, () => undefined, work);
}
