import { isChanged, withChanges, withoutSent } from '#screens/shared/state/changes';
import { type Draft, draftOf, valuesOf } from './draft';

/** The fields of a new or stored record in a form, and what the user changed in them. */
export class RecordDraft<Values extends object> {
  readonly fields: Draft<Values>;
  private opened: Partial<Values>;

  constructor(opened: Values) {
    this.fields = draftOf(opened);
    this.opened = opened;
  }

  isChanged(): boolean {
    return isChanged(this.opened, valuesOf(this.fields));
  }

  /** Shows the record as it is now, with only what was changed here. What a save has sent changed stays the user's. */
  protected takeIn(present: Values): void {
    const merged = this.valuesOver(present);
    const opened = { ...this.opened };
    for (const name in merged) {
      this.fields[name].set(merged[name]);
      if (name in opened) {
        opened[name] = present[name];
      }
    }
    this.opened = opened;
  }

  /** Call it as a save begins. */
  markSent(): void {
    this.opened = withoutSent(this.opened, valuesOf(this.fields));
  }

  /** What a save stores: the record as it is now, when there is one, with only what was changed here. */
  protected valuesOver(present: Values | undefined): Values {
    const typed = valuesOf(this.fields);
    return present ? withChanges(present, this.opened, typed) : typed;
  }
}
