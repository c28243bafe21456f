import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { InventoryStore } from '../inventory-store';

@Component({
  selector: 'app-batch-movements',
  imports: [UI_KIT],
  template: `
    @if (store.movementLoading()) {
      <p class="om-muted" role="status">Loading movements…</p>
    } @else {
      <ul class="om-list" aria-label="Stock movements">
        @for (movement of store.movements(); track movement.id) {
          <li>
            <div class="om-fill">
              <strong>{{ movement.movementType.replace('_', ' ') }}</strong>
              <p class="om-muted om-small">{{ movement.notes || movement.sourceType }}</p>
            </div>
            <span class="om-muted om-small om-num">{{ movement.occurredAt | day: 'dd MMM yyyy, HH:mm' }}</span>
            <span class="om-tag" [attr.data-tone]="movement.quantityDelta < 0 ? 'danger' : 'success'">
              {{ movement.quantityDelta > 0 ? '+' : '' }}{{ movement.quantityDelta }}
            </span>
          </li>
        } @empty {
          <li class="om-muted">No source-scoped movements recorded.</li>
        }
      </ul>
    }
  `,
  styles: `
    li {
      padding: var(--om-space-2) 0;
      overflow-wrap: anywhere;
    }
    .om-tag {
      justify-content: center;
      min-width: 44px;
    }
  `,
})
export class BatchMovements {
  protected readonly store = inject(InventoryStore);
}
