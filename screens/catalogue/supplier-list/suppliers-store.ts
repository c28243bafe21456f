import { computed, inject, Injectable, signal } from '@angular/core';
import type { ParamMap, Params } from '@angular/router';
import type { Supplier } from '#common/catalogue/supplier';
import { SupplierClient } from '#screens/shared/clients/supplier-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { Timer } from '#screens/shared/state/timer';
import { goToPlace, placeIn } from '#screens/shared/table/list-place';
import { Paging } from '#screens/shared/table/paging';
import { Sorting } from '#screens/shared/table/sorting';
import { CatalogueRights } from '../shared/catalogue-rights';
import { activationNotice, deletionBox, OPERATION_FAILED } from '../shared/record-messages';

const SEARCH_DELAY_MS = 250;
const LIST_LIMIT = 500;

@Injectable()
export class SuppliersStore {
  private readonly client = inject(SupplierClient);
  private readonly boxes = inject(MessageBoxes);
  private readonly searchTimer = new Timer();
  private readonly listing = new LatestRequest();
  private readonly deleting = new Busy();
  private readonly suppliers = signal<readonly Supplier[]>([]);

  readonly canManage = inject(CatalogueRights).manageSuppliers;
  readonly feedback = new Feedback();
  readonly searchQuery = signal('');
  readonly includeInactive = signal(false);
  readonly failed = this.listing.failed;
  readonly loading = computed(() => this.listing.pending() || this.deleting.active());
  readonly sorting = new Sorting<'supplierName' | 'creditDays' | 'currentBalance'>();
  readonly paging = new Paging(
    computed(() => this.sorting.apply(this.suppliers(), (supplier, field) => supplier[field])),
  );
  readonly moreExist = computed(() => this.suppliers().length >= LIST_LIMIT);

  constructor() {
    readOnceConnected(this.failed, () => this.loadSuppliers());
  }

  /** What the list shows, for its address. */
  place(): Params {
    const search = this.searchQuery().trim() || null;
    return { search, inactive: this.includeInactive() || null, ...placeIn(this.sorting, this.paging) };
  }

  /** Loads the list at a place that the address brings back. */
  open(place: ParamMap): Promise<void> {
    this.searchQuery.set(place.get('search') ?? '');
    this.includeInactive.set(place.has('inactive'));
    goToPlace(place, this.sorting, this.paging);
    return this.loadSuppliers();
  }

  loadSuppliers(): Promise<void> {
    const search = { query: this.searchQuery().trim(), includeInactive: this.includeInactive(), limit: LIST_LIMIT };
    this.feedback.error.set('');
    return this.listing.run(
      () => this.client.search(search),
      (suppliers) => this.suppliers.set(suppliers),
      (failure) => {
        console.error('[Suppliers Page] Load failed.', failure);
        this.feedback.addFailure(failure, OPERATION_FAILED);
      },
    );
  }

  handleSearch(text: string): void {
    this.searchQuery.set(text);
    this.paging.goTo(0);
    this.searchTimer.after(SEARCH_DELAY_MS, () => this.loadSuppliers());
  }

  handleInactiveChange(shown: boolean): Promise<void> {
    this.includeInactive.set(shown);
    return this.loadSuppliers();
  }

  async toggleActive(supplier: Supplier): Promise<void> {
    if (this.canManage()) {
      await this.change(async () => {
        const { version } = (await this.client.getById(supplier.id)) ?? supplier;
        const saved = await this.client.update(supplier.id, { isActive: !supplier.isActive }, version);
        return activationNotice(saved.supplierName, saved.isActive);
      });
    }
  }

  async confirmDelete(supplier: Supplier): Promise<void> {
    const { id, supplierName, currentBalance } = supplier;
    const balance = currentBalance === 0 ? '' : ` Its balance of ${formatMoney(currentBalance)} is deleted with it.`;
    const question = `Delete "${supplierName}"?${balance} Deletion is allowed only when the supplier has no business transactions.`;
    if (this.canManage() && (await this.boxes.confirm(question, deletionBox('Delete Supplier')))) {
      await this.deleting.run(() =>
        this.change(async () => {
          const { version } = (await this.client.getById(id)) ?? supplier;
          await this.client.delete(id, version);
          return `${supplierName} deleted successfully.`;
        }),
      );
    }
  }

  /** The work answers its success message. After a refusal the list is read too: it may have changed elsewhere. */
  private async change(work: () => Promise<string>): Promise<void> {
    await this.feedback.attempt(OPERATION_FAILED, async () => this.feedback.succeed(await work()));
    await this.feedback.keepError(() => this.loadSuppliers());
  }
}
