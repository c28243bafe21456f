import { Component, input } from '@angular/core';

/** The first two letters of a supplier's name. */
@Component({
  selector: 'app-supplier-badge',
  template: '{{ name().slice(0, 2).toUpperCase() }}',
  styles: ':host { font-size: var(--om-text-sm); font-weight: 600; }',
  host: { class: 'om-icon-tile', 'data-tone': 'info', 'aria-hidden': 'true' },
})
export class SupplierBadge {
  readonly name = input.required<string>();
}
