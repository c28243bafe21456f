/** Chance that falls the same way in every run, so that two machines measure the same shop. */
export class Dice {
  private state = 20_260_401;

  /** From 0 up to, but not including, the limit. */
  below(limit: number): number {
    this.state = (this.state * 48_271) % 2_147_483_647;
    return Math.floor((this.state / 2_147_483_647) * limit);
  }

  between(lowest: number, highest: number): number {
    return lowest + this.below(highest - lowest + 1);
  }

  oneIn(times: number): boolean {
    return this.below(times) === 0;
  }

  pick<Value>(values: readonly Value[]): Value {
    return inTurn(values, this.below(values.length));
  }

  /** Removes what it picks. The order of the rest is not kept. */
  take<Value>(values: Value[]): Value {
    const index = this.below(values.length);
    const taken = inTurn(values, index);
    values[index] = inTurn(values, values.length - 1);
    values.pop();
    return taken;
  }
}

/** The list repeats itself without end. */
export function inTurn<Value>(values: readonly Value[], turn: number): Value {
  const value = values[turn % values.length];
  if (value === undefined) {
    throw new Error('There is nothing left to choose from.');
  }
  return value;
}
