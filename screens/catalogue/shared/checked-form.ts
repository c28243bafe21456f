import { signal } from '@angular/core';
import { OpenedValues } from '#screens/shared/state/opened-values';

export type FieldChecks<Values> = { [Name in keyof Values]?: (value: Values[Name]) => boolean };

/** The values of a form and their checks. A field shows as invalid only once it was changed, left or submitted. */
export class CheckedForm<Values extends object> {
  private readonly current;
  private readonly touched = signal<ReadonlySet<keyof Values>>(new Set());

  readonly submitted = signal(false);
  readonly values;
  /** A new object for each form that opens. By it a late answer can tell whether its form is still open. */
  opened: OpenedValues<Values>;
  /** The id of a record that this form makes. */
  newId = crypto.randomUUID();

  constructor(
    initial: Values,
    private readonly checks: FieldChecks<Values>,
  ) {
    this.opened = new OpenedValues(initial);
    this.current = signal(initial);
    this.values = this.current.asReadonly();
  }

  set<Name extends keyof Values>(name: Name, value: Values[Name]): void {
    this.current.update((values) => ({ ...values, [name]: value }));
    this.touch(name);
  }

  patch(changes: Partial<Values>): void {
    this.current.update((values) => ({ ...values, ...changes }));
  }

  touch(name: keyof Values): void {
    this.touched.update((names) => new Set(names).add(name));
  }

  reset(values: Values): void {
    this.opened = new OpenedValues(values);
    this.newId = crypto.randomUUID();
    this.current.set(values);
    this.touched.set(new Set());
    this.submitted.set(false);
  }

  isChanged(): boolean {
    return this.opened.isChanged(this.values());
  }

  /** Call it as a save begins. */
  markSent(): void {
    this.opened.takeChanges(this.values());
  }

  /**
   * What the save of a new record sends. The record can exist already, when an earlier save succeeded but its answer
   * was lost, and others may have changed it since.
   */
  async takeRepeatedValues(read: (newId: string) => Promise<Values | null>): Promise<Values> {
    const { opened, newId } = this;
    const typed = this.values();
    return opened.takeChangesOver(await read(newId), typed);
  }

  /** Shows the record as it is now, with only what the user changed in it. */
  rebase(present: Values): void {
    this.current.set(this.opened.takeChangesOver(present, this.values()));
    this.opened = new OpenedValues(present);
  }

  showsInvalid(name: keyof Values): boolean {
    return (this.submitted() || this.touched().has(name)) && !this.passes(name);
  }

  /** Reveals every broken check, and answers whether there is none. */
  validate(): boolean {
    this.submitted.set(true);
    for (const name in this.checks) {
      if (!this.passes(name)) {
        return false;
      }
    }
    return true;
  }

  private passes<Name extends keyof Values>(name: Name): boolean {
    return this.checks[name]?.(this.values()[name]) ?? true;
  }
}

export function hasLength(fewest: number, most: number): (text: string) => boolean {
  return (text) => text.length >= fewest && text.length <= most;
}

/** An emptied number field holds null. */
export function isZeroOrMore(value: number | null): boolean {
  return value !== null && Number.isFinite(value) && value >= 0;
}
