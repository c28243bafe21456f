/*
 * Loads one purchase by the id in the route and holds it for the template. Loading starts at once,
 * and the same function is handed on for a later try, with a condition that holds only while no
 * purchase has been loaded. Failures go through the feedback object.
 */
import { Component, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink } from '@angular/router';
import type { Purchase } from '#common/purchases/purchase';
import { PurchaseClient } from '#screens/shared/clients/purchase-client';
import { AmountPipe } from '#screens/shared/format/amount-pipes';
import { Feedback } from '#screens/shared/state/feedback';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { UI_KIT } from '#screens/shared/ui-kit';
import { STATUS_TONES } from '../controls/status-tag';
import { requirePurchase } from '../saved-purchase';

@Component({
  selector: 'app-purchase-details-page',
  imports: [UI_KIT, AmountPipe, RouterLink],
  templateUrl: './purchase-details-page.html',
  styleUrl: './purchase-details-page.css',
  host: { class: 'om-page' },
})
export class PurchaseDetailsPage {
  protected readonly id = inject(ActivatedRoute).snapshot.paramMap.get('id');
  protected readonly purchase = signal<Purchase | null>(null);
  protected readonly feedback = new Feedback();
  protected readonly statusTones = STATUS_TONES;

  constructor() {
    const client = inject(PurchaseClient);
    const load = () =>
      this.feedback.attempt('Unable to load purchase.', async () => {
        // Set only after the read succeeds, so a failed first load leaves null and the condition
        // for another try still holds.
        this.purchase.set(await requirePurchase(client, this.id));
      });
    void load();
    // The condition is passed as a function so that it is read when needed, not now, when the
    // first load is still under way.
    readOnceConnected(() => !this.purchase(), load);
  }
}
