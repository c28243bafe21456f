/** Runs starts, stops and changes of mode one after another. A failed one does not hold up the next. */
export class LifecycleChain {
  transitioning = false;
  private tail: Promise<unknown> = Promise.resolve();

  run<Result>(action: () => Promise<Result>): Promise<Result> {
    const result = this.tail.then(async () => {
      this.transitioning = true;
      try {
        return await action();
      } finally {
        this.transitioning = false;
      }
    });
    this.tail = result.catch(() => undefined);
    return result;
  }
}
