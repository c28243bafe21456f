import { computed, inject, Injectable } from '@angular/core';
import { AccessService } from '#screens/shared/access/access-service';

/** What the signed-in person may do to the stock and its labels. */
@Injectable({ providedIn: 'root' })
export class InventoryRights {
  private readonly access = inject(AccessService);

  readonly canAdjust = computed(() => this.access.canFeature('feature.inventory.adjust', 'INVENTORY', true));
  readonly canEdit = computed(() => this.access.canFeature('feature.inventory.edit', 'INVENTORY', true));
  readonly canDelete = computed(() => this.access.canFeature('feature.inventory.delete', 'INVENTORY', true));
  readonly canPrint = computed(() => this.access.canFeature('feature.barcode.print', 'BARCODE_CENTER', true));
}
