import { Component, input, output } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';

/** One purchase of a history. Its content, the table of lines, shows while it is open. */
@Component({
  selector: 'app-purchase-card',
  imports: [UI_KIT],
  template: `
    <button type="button" class="om-row om-gap-3 om-clickable" [attr.aria-expanded]="open()" (click)="toggled.emit()">
      <app-icon class="om-muted" [name]="open() ? 'chevron-down' : 'chevron-right'" />
      <strong class="om-code">{{ purchaseNumber() }}</strong>
      <span class="om-fill om-truncate om-muted">{{ note() }}</span>
      <span class="om-tag">{{ quantityText() }}</span>
      <strong class="om-num">{{ total() | money }}</strong>
    </button>
    @if (open()) {
      <div class="om-table-frame om-table-frame--bordered"><ng-content /></div>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    :host(:not(:first-child)) {
      border-top: 1px solid var(--om-border);
    }
    button {
      width: 100%;
      padding: var(--om-space-3) var(--om-space-4);
      outline-offset: -2px;
      text-align: left;
    }
    .om-num {
      min-width: 110px;
    }
    .om-table-frame {
      margin: var(--om-space-1) var(--om-space-4) var(--om-space-4);
    }
  `,
})
export class PurchaseCard {
  readonly purchaseNumber = input.required<string>();
  readonly note = input.required<string>();
  readonly quantityText = input.required<string>();
  readonly total = input.required<number>();
  readonly open = input.required<boolean>();
  readonly toggled = output();
}
