import { Component } from '@angular/core';

/** The head of a table of bill lines. */
@Component({
  selector: 'tr[appLineColumns]',
  template: `
    <th>#</th>
    <th>Barcode</th>
    <th>Product</th>
    <th>Variant</th>
    <th class="om-num">Qty</th>
    <th class="om-num">Price</th>
    <th class="om-num">Amount</th>
  `,
  styles: ':host { background: var(--om-surface-subtle); } th { align-content: center; border: 0; }',
})
export class LineColumns {}
