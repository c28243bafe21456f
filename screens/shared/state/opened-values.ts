import { changesSince, isChanged, withoutSent } from './changes';

/**
 * What a form showed as it opened, less what its saves have sent changed: one of them may be stored although its answer
 * was lost, so whatever stands in those fields from then on is the user's change, even the old value put back.
 */
export class OpenedValues<Values extends object> {
  constructor(private untouched: Partial<Values>) {}

  isChanged(edited: Values): boolean {
    return isChanged(this.untouched, edited);
  }

  /** What a save sends of the form. */
  takeChanges(edited: Values): Partial<Values> {
    const changes = changesSince(this.untouched, edited);
    this.untouched = withoutSent(this.untouched, edited);
    return changes;
  }

  /** The record as it is now, if there is one, with only what the user changed: someone else may have changed the rest. */
  over(present: Values | null | undefined, edited: Values): Values {
    return { ...(present ?? edited), ...this.takeChanges(edited) };
  }
}
