import { Component, type ElementRef, input, model, viewChild } from '@angular/core';
import { Icon } from './icon';
import { IconButton } from './icon-button';

@Component({
  selector: 'app-search-box',
  imports: [Icon, IconButton],
  template: `
    <app-icon name="search" />
    <input
      #field
      type="search"
      [attr.data-takes-scans]="takesScans()"
      autocomplete="off"
      autocapitalize="off"
      spellcheck="false"
      [attr.aria-label]="label() ?? placeholder()"
      [placeholder]="placeholder()"
      [value]="value()"
      (input)="value.set(field.value)"
    />
    @if (value()) {
      <button appIconButton="x" size="sm" label="Clear search" (click)="clear()"></button>
    }
  `,
  styles: ':host { cursor: text; } input { text-overflow: ellipsis; }',
  host: { class: 'om-input-group', '(mousedown)': 'focusOnPress($event)' },
})
export class SearchBox {
  readonly value = model('');
  readonly placeholder = input('Search…');
  /** Also those that are scanned while another control of the page has the focus. */
  readonly takesScans = input<'' | 'anywhere'>('');
  /** The accessible name, when it is not the placeholder. */
  readonly label = input<string>();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  focus(): void {
    this.field().nativeElement.focus({ preventScroll: true });
  }

  clear(): void {
    this.value.set('');
    this.focus();
  }

  protected focusOnPress(event: MouseEvent): void {
    if (event.target !== this.field().nativeElement) {
      event.preventDefault();
      this.focus();
    }
  }
}
