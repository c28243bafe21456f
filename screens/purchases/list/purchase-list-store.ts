import { computed, inject, Injectable, signal } from '@angular/core';
import type { Purchase } from '#common/purchases/purchase';
import { AccessService } from '#screens/shared/access/access-service';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { LIST_LIMIT } from '../purchase-lists';

@Injectable()
export class PurchaseListStore {
  private readonly client = inject(PurchaseClient);
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly deleting = new Busy();

  readonly purchases = signal<readonly Purchase[]>([]);
  /** The last answer was full, so older ones may follow. */
  readonly hasOlder = signal(false);
  readonly loading = new LatestRequest();
  readonly feedback = new Feedback();
  readonly canDelete = computed(() => this.access.canFeature('feature.purchases.manage', 'PURCHASES', true));

  constructor() {
    readOnceConnected(this.loading.failed, () => this.refresh());
  }

  refresh(): Promise<void> {
    this.feedback.clear();
    return this.load([]);
  }

  showOlder(): Promise<void> {
    return this.load(this.purchases());
  }

  /** Answers the position of a purchase, which may stand among the older ones. */
  async find(id: string): Promise<number> {
    const position = () => this.purchases().findIndex((purchase) => purchase.id === id);
    while (position() < 0 && this.hasOlder() && !this.loading.failed()) {
      await this.showOlder();
    }
    return position();
  }

  async remove({ id, version, purchaseNumber }: Purchase): Promise<void> {
    await this.deleting.run(async () => {
      if (!this.canDelete() || !(await this.boxes.confirm(`Delete ${purchaseNumber}?`, { danger: true }))) {
        return;
      }
      if (await this.feedback.attempt('Unable to delete purchase.', () => this.client.deleteDraft(id, version))) {
        this.purchases.update((purchases) => purchases.filter((purchase) => purchase.id !== id));
      } else {
        // It may have been changed or deleted elsewhere.
        await this.feedback.keepError(() => this.refresh());
      }
    });
  }

  private load(newer: readonly Purchase[]): Promise<void> {
    return this.loading.run(
      () => this.client.search({ limit: LIST_LIMIT, offset: newer.length }),
      (purchases) => {
        // A purchase entered since has moved the others down, so some may come a second time.
        const shownIds = new Set(newer.map(({ id }) => id));
        this.purchases.set([...newer, ...purchases.filter(({ id }) => !shownIds.has(id))]);
        this.hasOlder.set(purchases.length === LIST_LIMIT);
      },
      (failure) => this.feedback.fail(failure, 'Unable to load purchases.'),
    );
  }
}
