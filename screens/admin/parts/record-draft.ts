import { OpenedValues } from '#screens/shared/state/opened-values';
import { type Draft, draftOf, valuesOf } from './draft';

/** The fields of a new or stored record in a form, and what the user changed in them. */
export class RecordDraft<Values extends object> {
  readonly fields: Draft<Values>;
  private opened: OpenedValues<Values>;

  constructor(opened: Values) {
    this.fields = draftOf(opened);
    this.opened = new OpenedValues(opened);
  }

  isChanged(): boolean {
    return this.opened.isChanged(valuesOf(this.fields));
  }

  /** Shows the record as it is now, with only what was changed here. */
  protected takeIn(present: Values): void {
    const merged = this.takeValuesOver(present);
    for (const name in merged) {
      this.fields[name].set(merged[name]);
    }
    this.opened = new OpenedValues(present);
  }

  /** What a save stores: the record as it is now, when there is one, with only what was changed here. */
  protected takeValuesOver(present: Values | undefined): Values {
    return this.opened.takeChangesOver(present, valuesOf(this.fields));
  }
}
