import { computed, inject, Injectable } from '@angular/core';
import { AccessService } from '#screens/shared/access/access-service';

/** What the signed-in person may do on the catalogue's screens. */
@Injectable({ providedIn: 'root' })
export class CatalogueRights {
  private readonly access = inject(AccessService);

  readonly viewProducts = computed(() => this.access.canFeature('feature.products.view', 'PRODUCTS'));
  readonly manageProducts = computed(() => this.access.canFeature('feature.products.manage', 'PRODUCTS', true));
  readonly deleteProducts = computed(() => this.access.canFeature('feature.products.delete', 'PRODUCTS', true));
  readonly manageMasters = computed(() => this.access.canFeature('feature.masters.manage', 'MASTERS', true));
  readonly manageSuppliers = computed(() => this.access.canFeature('feature.suppliers.manage', 'SUPPLIERS', true));
  readonly paySuppliers = computed(() => this.access.canFeature('feature.suppliers.payment', 'SUPPLIERS', true));
}
