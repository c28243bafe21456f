import { Injectable } from '@angular/core';
import { Feedback } from '#screens/shared/state/feedback';

/** The banners of a screen that has one fallback sentence for all its failures. */
@Injectable()
export class OperationFeedback extends Feedback {
  report(failure: unknown): void {
    this.fail(failure, 'Operation failed.');
  }

  /** Runs an action, which takes the last error away but leaves a success text standing. Answers whether it succeeded. */
  async perform(work: () => Promise<unknown>): Promise<boolean> {
    this.error.set('');
    try {
      await work();
      return true;
    } catch (failure) {
      this.report(failure);
      return false;
    }
  }
}
