import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { Supplier } from '#common/catalogue/supplier';
import { formatDayTime } from '#screens/shared/format/dates';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import type { Option } from '#screens/shared/ui/option';
import { UI_KIT } from '#screens/shared/ui-kit';
import { type Fact, FactList } from '#screens/shared/ui/fact-list';
import { CatalogueRights } from '../shared/catalogue-rights';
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
  styles: 'app-fact-list { --om-column-width: 240px; }',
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
    const supplierId = inject(ActivatedRoute).snapshot.paramMap.get('id') ?? '';
    void this.store.load(supplierId);
    readOnceConnected(
      () => !this.store.supplier(),
      () => this.store.load(supplierId),
    );
  }
}

function profileOf(supplier: Supplier): Fact[] {
  const { addressLine1, addressLine2, city, district, state, postalCode, country } = supplier;
  const address = [addressLine1, addressLine2, city, district, state, postalCode, country].filter(Boolean).join(', ');
  return [
    { label: 'Supplier ID', value: supplier.supplierCode },
    { label: 'Supplier Name', value: supplier.supplierName },
    { label: 'Contact Person', value: supplier.contactPerson },
    { label: 'Phone', value: supplier.phone },
    { label: 'Email', value: supplier.email },
    { label: 'GSTIN', value: supplier.gstin },
    { label: 'Address', value: address },
    { label: 'Credit Days', value: `${supplier.creditDays} days` },
    { label: 'Status', value: supplier.isActive ? 'Active' : 'Inactive' },
    { label: 'Created', value: formatDayTime(supplier.createdAt) },
    { label: 'Last Updated', value: formatDayTime(supplier.updatedAt) },
  ];
}
