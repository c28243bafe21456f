/*
 * Draws one chip source as a tag field: its chosen values become removable tags, and its matches
 * become suggestions. The typed text is bound both ways to the source, and the field's events call
 * its commit and removeLast, so the state lives in the source and not here. The field is disabled
 * while a value is being created.
 */
import { Component, computed, input } from '@angular/core';
import { TagField } from '#screens/shared/ui/tag-field';
import type { Tag, TagSuggestion } from '#screens/shared/ui/tags';
import type { ChipSource } from './chip-source';

/** The tag field of one dimension of the variants. */
@Component({
  selector: 'app-chip-field',
  imports: [TagField],
  template: `
    @let chips = source();
    <app-tag-field
      staysOpen
      hint="Press Enter / Comma (,) / Tab to add"
      [label]="chips.label"
      [placeholder]="'Type ' + chips.label.toLowerCase() + ' and press Enter or comma'"
      [noMatchesText]="chips.noMatchesText"
      [tags]="tags()"
      [suggestions]="suggestions()"
      [disabled]="chips.creating()"
      [busy]="chips.creating()"
      [(text)]="chips.text"
      (entered)="chips.commit()"
      (backedUp)="chips.removeLast()"
    />
  `,
  styles: ':host { display: block; min-width: 0; }',
})
export class ChipField {
  readonly source = input.required<ChipSource>();

  protected readonly tags = computed((): Tag[] => {
    const chips = this.source();
    return chips.chosen().map((choice) => ({
      label: choice.name,
      removeLabel: `Remove ${choice.name}`,
      remove: () => chips.remove(choice),
    }));
  });

  protected readonly suggestions = computed((): TagSuggestion[] => {
    const chips = this.source();
    const known = chips.suggestions().map((choice) => ({
      label: choice.name,
      note: chips.suggestionNote,
      choose: () => chips.choose(choice),
    }));
    // An empty offer gives an empty label, and the entry is then left out. commit is asynchronous
    // and settles the typed text itself, so its promise is dropped.
    const addition = { label: chips.offer(), isNew: true, choose: () => void chips.commit() };
    return addition.label ? [...known, addition] : known;
  });
}
