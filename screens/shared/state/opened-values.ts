import { changesSince, isChanged, withoutSent } from './changes';

/**
 * What a form showed as it opened. A save can be stored although its answer was lost, so taking the changes for a save
 * also forgets what the sent fields had opened with. From then on whatever stands in them counts as the user's change,
 * even the old value put back.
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

  /**
   * The same changes, laid over the record as it is now, if there is one: someone else may have changed its other fields.
   */
  takeChangesOver(present: Values | null | undefined, edited: Values): Values {
    return { ...(present ?? edited), ...this.takeChanges(edited) };
  }
}
