/*
 * Holds the models chosen for a product's variants, with no request behind them. The normalized
 * name serves as the id, so two spellings with the same normalized form are one model. Names from
 * loaded variants and typed names both pass through remember, which adds them to the suggestions.
 */
import { computed, signal } from '@angular/core';
import { type Dimensions, distinctChoices, type VariantChoice } from '../shared/variant-choices';
import { ChipSource, normalizeMasterName } from './chip-source';

/** Models are free text; the form remembers those it has seen. */
export class ModelChips extends ChipSource {
  readonly label = 'Model';
  readonly suggestionNote = 'Existing model';
  readonly noMatchesText = '';
  readonly known = signal<readonly VariantChoice[]>([]);
  readonly offer = computed(() =>
    this.typedName() && this.suggestions().length === 0 ? `Add model “${this.typedName()}”` : '',
  );

  /** The model's place among the chosen ones; the largest possible when it has none. */
  rankOf(modelName: string | null): number {
    // With nothing chosen, the order in which the models were first seen decides instead.
    const models = this.chosen().length > 0 ? this.chosen() : this.known();
    const position = models.findIndex(({ id }) => id === normalizeMasterName(modelName ?? ''));
    return position < 0 ? Number.MAX_SAFE_INTEGER : position;
  }

  protected choicesOf(variants: readonly Dimensions[]): VariantChoice[] {
    // Variants without a model name add no choice.
    return distinctChoices(variants.flatMap(({ modelName }) => (modelName ? [this.remember(modelName)] : [])));
  }

  protected create(name: string): VariantChoice {
    return this.remember(name.replace(/\s+/g, ' '));
  }

  private remember(name: string): VariantChoice {
    const model = { id: normalizeMasterName(name), name };
    this.known.update((known) => distinctChoices([...known, model]));
    return model;
  }
}
