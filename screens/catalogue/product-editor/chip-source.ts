import { computed, type Signal, signal } from '@angular/core';
import { normalized } from '#screens/shared/format/names';
import { type Dimensions, distinctChoices, type VariantChoice } from '../shared/variant-choices';

const MOST_SUGGESTIONS = 8;

/** Two names are the same when these forms are equal. */
export function normalizeMasterName(name: string): string {
  return normalized(name).replace(/\s+/g, ' ');
}

/** The values chosen for one dimension of the variants, and the text being typed for the next. */
export abstract class ChipSource {
  abstract readonly label: 'Model' | 'Color' | 'Size';
  abstract readonly suggestionNote: string;
  /** Shown when nothing is suggested. */
  abstract readonly noMatchesText: string;
  /** The entry that adds the typed text, or the empty text when none is offered. */
  abstract readonly offer: Signal<string>;
  /** What can be suggested, in the order shown. */
  abstract readonly known: Signal<readonly VariantChoice[]>;

  readonly text = signal('');
  readonly creating = signal(false);
  /** In the order chosen. */
  readonly chosen = signal<readonly VariantChoice[]>([]);
  readonly suggestions = computed(() => {
    const typed = normalizeMasterName(this.text());
    return this.known()
      .filter(({ id, name }) => !this.isChosen(id) && normalizeMasterName(name).includes(typed))
      .slice(0, MOST_SUGGESTIONS);
  });

  protected readonly typedName = computed(() => this.text().replace(/,+$/, '').trim());

  constructor(private readonly changed: () => void) {}

  /** A name that could not be made goes back into the input. */
  async commit(): Promise<void> {
    const name = this.typedName();
    if (!name) {
      this.text.set('');
      return;
    }
    const choice = findByName(this.known(), name) ?? findByName(this.chosen(), name) ?? (await this.create(name));
    if (choice) {
      this.choose(choice);
    } else {
      this.text.set(name);
    }
  }

  choose(choice: VariantChoice): void {
    if (!this.isChosen(choice.id)) {
      this.chosen.update((chosen) => [...chosen, choice]);
    }
    this.text.set('');
    this.changed();
  }

  remove(choice: VariantChoice): void {
    this.chosen.update((chosen) => chosen.filter(({ id }) => id !== choice.id));
    this.changed();
  }

  removeLast(): void {
    const last = this.chosen().at(-1);
    if (last && !this.text()) {
      this.remove(last);
    }
  }

  load(variants: readonly Dimensions[]): void {
    this.chosen.set(this.choicesOf(variants));
    this.text.set('');
  }

  /** Adds the values of variants that were added elsewhere, and drops those that no variant has any more. */
  rebase(opened: readonly Dimensions[], present: readonly Dimensions[], added: readonly Dimensions[]): void {
    const presentIds = new Set(this.choicesOf(present).map(({ id }) => id));
    const gone = this.choicesOf(opened).filter(({ id }) => !presentIds.has(id));
    const kept = this.chosen().filter(({ id }) => gone.every((choice) => choice.id !== id));
    this.chosen.set(distinctChoices([...kept, ...this.choicesOf(added)]));
  }

  isChosen(id: string): boolean {
    return this.chosen().some((choice) => choice.id === id);
  }

  protected abstract choicesOf(variants: readonly Dimensions[]): VariantChoice[];

  /** Answers nothing when the value could not be made. */
  protected abstract create(name: string): Promise<VariantChoice | undefined> | VariantChoice;
}

export function findByName<Choice extends VariantChoice>(choices: readonly Choice[], name: string): Choice | undefined {
  return choices.find((choice) => normalizeMasterName(choice.name) === normalizeMasterName(name));
}
