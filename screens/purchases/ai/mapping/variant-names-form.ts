import { signal } from '@angular/core';
import { containsText, includesName, sameName, uniqueNames } from '#screens/shared/format/names';
import { NAME_FIELDS, type NameField, NO_NAMES, type VariantNames } from '../rows/name-combinations';

const SUGGESTION_LIMIT = 8;

/** The model, color and size names chosen in a dialog, and what is being typed into each field. */
export class VariantNamesForm {
  readonly chosen = signal(NO_NAMES);
  /** What the user has added to the proposed ones. */
  readonly added = signal(NO_NAMES);
  readonly typed = { modelName: signal(''), colorName: signal(''), sizeName: signal('') };

  constructor(private readonly knownNames: (field: NameField) => readonly (string | null)[]) {}

  reset(names: VariantNames): void {
    this.chosen.set(names);
    this.added.set(NO_NAMES);
    NAME_FIELDS.forEach((field) => this.typed[field].set(''));
  }

  suggestions(field: NameField): string[] {
    return uniqueNames(this.knownNames(field))
      .filter((name) => !includesName(this.chosen()[field], name) && containsText(name, this.typed[field]()))
      .slice(0, SUGGESTION_LIMIT);
  }

  /** The typed text when it is neither chosen nor suggested, else empty. */
  newName(field: NameField): string {
    const text = this.typed[field]().trim();
    return includesName([...this.chosen()[field], ...this.suggestions(field)], text) ? '' : text;
  }

  add(field: NameField, names: readonly string[]): void {
    const present = this.chosen()[field];
    const all = uniqueNames([...present, ...names]);
    this.chosen.update((chosen) => ({ ...chosen, [field]: all }));
    this.added.update((added) => ({ ...added, [field]: [...added[field], ...all.slice(present.length)] }));
    this.typed[field].set('');
  }

  /** A pasted text may hold several names. */
  addTyped(field: NameField): void {
    this.add(field, this.typed[field]().split(','));
  }

  remove(field: NameField, name: string): void {
    for (const list of [this.chosen, this.added]) {
      list.update((names) => ({ ...names, [field]: names[field].filter((other) => !sameName(other, name)) }));
    }
  }
}
