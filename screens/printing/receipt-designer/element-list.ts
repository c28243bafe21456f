/*
 * Lists the receipt elements by group and lets the user pick the one to edit. Selection and open
 * groups live in the designer store, so a selection made elsewhere through the store is marked
 * here too, with its group opened. A closed group loops over an empty list and so renders no
 * element buttons.
 */
import { Component, inject } from '@angular/core';
import { Card } from '#screens/shared/ui/card';
import { ReceiptDesignerStore } from './receipt-designer-store';
import { ELEMENT_GROUPS, RECEIPT_ELEMENTS } from './receipt-elements';

/**
 * Angular writes a false attribute binding as the text false, so aria-current is present on
 * unselected elements as well. The style must therefore match the value true and not the mere
 * presence of the attribute.
 */
@Component({
  selector: 'app-element-list',
  imports: [Card],
  template: `
    <app-card heading="Receipt Elements" subheading="{{ count }} elements" flush>
      <div class="list om-scroll">
        @for (group of groups; track group.name) {
          @let isOpen = store.openGroups().includes(group.name);
          <button
            type="button"
            class="group om-item"
            [attr.aria-expanded]="isOpen"
            (click)="store.toggleGroup(group.name)"
          >
            {{ group.name }}
            <span class="om-push om-muted" aria-hidden="true">{{ isOpen ? '−' : '+' }}</span>
          </button>
          @for (element of isOpen ? group.elements : []; track element.id) {
            <button
              type="button"
              class="element om-item"
              [attr.aria-current]="element.id === store.selectedElement()"
              (click)="store.select(element.id)"
            >
              {{ element.label }}
            </button>
          }
        }
      </div>
    </app-card>
  `,
  styles: `
    .list {
      padding: var(--om-space-1);
    }
    .group {
      color: var(--om-text);
      font-weight: 600;
    }
    .element {
      min-height: var(--om-control-sm);
      padding-left: var(--om-space-5);
    }
    [aria-current='true'] {
      background: var(--om-accent-soft);
      color: var(--om-accent);
    }
  `,
})
export class ElementList {
  protected readonly store = inject(ReceiptDesignerStore);
  protected readonly groups = ELEMENT_GROUPS;
  /**
   * Counts the elements of closed groups too.
   */
  protected readonly count = RECEIPT_ELEMENTS.length;
}
