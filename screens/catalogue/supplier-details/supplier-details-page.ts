import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { Supplier } from '#common/catalogue/supplier';
import { formatDayTime } from '#screens/shared/format/dates';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import type { Option } from '#screens/shared/ui/option';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CatalogueRights } from '../shared/catalogue-rights';
import { type Fact, FactList } from '../shared/fact-list';
import { RecordHeader } from '../shared/record-header';
import { SupplierBadge } from '../shared/supplier-badge';
import { PaymentDialog } from './payment-dialog';
import { PaymentHistory } from './payment-history';
import { SupplierDetailsStore } from './supplier-details-store';
import { SupplyHistory } from './supply-history';

type Tab = 'overview' | 'products' | 'purchases' | 'payments';

@Component({
  selector: 'app-supplier-details-page',
  imports: [UI_KIT, FactList, PaymentDialog, PaymentHistory, RecordHeader, RouterLink, SupplierBadge, SupplyHistory],
  providers: [SupplierDetailsStore],
  templateUrl: './supplier-details-page.html',
  host: { class: 'om-page' },
})
export class SupplierDetailsPage {
  protected readonly store = inject(SupplierDetailsStore);
  protected readonly rights = inject(CatalogueRights);
  protected readonly activeTab = signal<Tab>('overview');
  protected readonly tabs = computed((): Option<Tab>[] => [
    { value: 'overview', label: 'Overview' },
    { value: 'products', label: 'Products', note: String(this.store.productHistory().length) },
    { value: 'purchases', label: 'Purchase History', note: String(this.store.purchaseHistory().length) },
    { value: 'payments', label: 'Payment History', note: String(this.store.payments().length) },
  ]);
  protected readonly headerFacts = computed(() => {
    const supplier = this.store.supplier();
    return supplier
      ? [
          supplier.phone || 'No phone',
          supplier.email || 'No email',
          supplier.city || supplier.state || supplier.country,
        ]
      : [];
  });
  protected readonly profile = computed(() => {
    const supplier = this.store.supplier();
    return supplier ? profileOf(supplier) : [];
  });

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode('WORKSPACE');
    void this.store.load(inject(ActivatedRoute).snapshot.paramMap.get('id') ?? '');
  }
}

function profileOf(supplier: Supplier): Fact[] {
  const { addressLine1, addressLine2, city, district, state, postalCode, country } = supplier;
  const address = [addressLine1, addressLine2, city, district, state, postalCode, country].filter(Boolean).join(', ');
  return [
    ['Supplier ID', supplier.supplierCode],
    ['Supplier Name', supplier.supplierName],
    ['Contact Person', supplier.contactPerson],
    ['Phone', supplier.phone],
    ['Email', supplier.email],
    ['GSTIN', supplier.gstin],
    ['Address', address || null],
    ['Credit Days', `${supplier.creditDays} days`],
    ['Status', supplier.isActive ? 'Active' : 'Inactive'],
    ['Created', formatDayTime(supplier.createdAt)],
    ['Last Updated', formatDayTime(supplier.updatedAt)],
  ];
}
