import { Component, computed, input, output } from '@angular/core';
import { TagField } from '#screens/shared/ui/tag-field';
import type { Tag, TagSuggestion } from '#screens/shared/ui/tags';
import type { NameField } from '../rows/name-combinations';
import type { VariantNamesForm } from './variant-names-form';

interface Field {
  name: NameField;
  label: string;
  word: string;
  /** Where a suggestion comes from. */
  origin: string;
}

const FIELDS: Field[] = [
  { name: 'modelName', label: 'Model', word: 'model', origin: 'Existing model' },
  { name: 'colorName', label: 'Color', word: 'color', origin: 'Color Master' },
  { name: 'sizeName', label: 'Size', word: 'size', origin: 'Size Master' },
];

@Component({
  selector: 'app-variant-names-fields',
  imports: [TagField],
  template: `
    <div>
      <h3>Variant details</h3>
      <p class="om-muted om-small">{{ hint() }}</p>
    </div>
    <div class="om-grid om-grid--3 om-gap-3">
      @for (field of fields; track field.name) {
        <app-tag-field
          [label]="field.label"
          [placeholder]="'Type ' + field.word + ' and press Enter'"
          [tags]="tagsOf(field)"
          [suggestions]="suggestionsOf(field)"
          [disabled]="disabled()"
          [leavesOnTab]="isMapping()"
          [text]="form().typed[field.name]()"
          (textChange)="form().typed[field.name].set($event)"
          (entered)="addTyped(field)"
        />
      }
    </div>
  `,
  host: { class: 'om-stack om-gap-2' },
})
export class VariantNamesFields {
  readonly form = input.required<VariantNamesForm>();
  readonly purpose = input.required<'MAPPING' | 'NEW_PRODUCT'>();
  readonly disabled = input(false);
  readonly changed = output();

  protected readonly fields = FIELDS;
  protected readonly isMapping = computed(() => this.purpose() === 'MAPPING');
  protected readonly hint = computed(() =>
    this.isMapping()
      ? 'Choose existing values or type a value and press Enter, comma or Tab.'
      : 'Choose master values or type a value and press Enter, comma, or Tab.',
  );

  protected tagsOf({ name, word }: Field): Tag[] {
    const form = this.form();
    return form.chosen()[name].map((label) => ({
      label,
      removeLabel: this.isMapping() ? `Remove ${word} ${label}` : `Remove ${label}`,
      remove: () => {
        form.remove(name, label);
        this.changed.emit();
      },
    }));
  }

  protected suggestionsOf(field: Field): TagSuggestion[] {
    const form = this.form();
    const newName = form.newName(field.name);
    const known = form.suggestions(field.name).map((label) => ({
      label,
      note: this.isMapping() ? field.label : field.origin,
      choose: () => {
        form.add(field.name, [label]);
        this.changed.emit();
      },
    }));
    const addition = { label: `Add ${field.word} “${newName}”`, isNew: true, choose: () => this.addTyped(field) };
    return newName ? [...known, addition] : known;
  }

  protected addTyped(field: Field): void {
    this.form().addTyped(field.name);
    this.changed.emit();
  }
}
