import { computed, signal } from '@angular/core';
import { containsText, includesName, sameName, uniqueNames } from '#screens/shared/format/names';
import { nameMeant } from '../../one-spelling';
import {
  combinationsOf,
  labelOf,
  NAME_FIELDS,
  type NameCombination,
  type NameField,
  namesIn,
} from '../rows/name-combinations';

const SUGGESTION_LIMIT = 8;

/** The variants chosen in a dialog by their model, color and size names, and what is being typed into each field. */
export class VariantNamesForm {
  readonly combinations = signal<readonly NameCombination[]>([]);
  readonly chosen = computed(() => namesIn(this.combinations()));
  readonly typed = { modelName: signal(''), colorName: signal(''), sizeName: signal('') };

  constructor(private readonly knownNames: (field: NameField) => readonly (string | null)[]) {}

  reset(combinations: readonly NameCombination[]): void {
    this.combinations.set(combinations);
    NAME_FIELDS.forEach((field) => this.typed[field].set(''));
  }

  suggestions(field: NameField): string[] {
    const text = this.typed[field]();
    return uniqueNames(this.knownNames(field))
      .filter((name) => !includesName(this.chosen()[field], name))
      .filter((name) => containsText(name, text) || nameMeant([name], text))
      .slice(0, SUGGESTION_LIMIT);
  }

  /** The typed text when it is neither chosen nor suggested, else empty. */
  newName(field: NameField): string {
    const text = this.typed[field]().trim();
    return nameMeant([...this.chosen()[field], ...this.suggestions(field)], text) ? '' : text;
  }

  /** A new name comes in every combination with the other fields' names. */
  add(field: NameField, names: readonly string[]): void {
    const chosen = this.chosen();
    const added = uniqueNames([...chosen[field], ...names]).slice(chosen[field].length);
    if (added.length > 0) {
      const named = this.combinations().filter((combination) => combination[field]);
      this.combinations.set([...named, ...combinationsOf({ ...chosen, [field]: added })]);
    }
    this.typed[field].set('');
  }

  /** A pasted text may hold several names. */
  addTyped(field: NameField): void {
    const known = uniqueNames(this.knownNames(field));
    const names = this.typed[field]().split(',');
    const meant = names.map((name) => nameMeant(known, name) ?? name);
    this.add(field, meant);
  }

  /** The last name of a field leaves the other fields' names. */
  remove(field: NameField, name: string): void {
    const others = this.combinations().filter((combination) => !sameName(combination[field], name));
    const unnamed = this.combinations().map((combination) => ({ ...combination, [field]: null }));
    this.combinations.set(others.length > 0 ? others : unnamed.filter(labelOf));
  }
}
