/*
 * Connects the salary template with SalaryStore, which holds the amounts and records the payment.
 * What is added here is the handling of the focus after a payment.
 */
import { Component, inject } from '@angular/core';
import { formatMinutes } from '#screens/shared/format/dates';
import { UI_KIT } from '#screens/shared/ui-kit';
import { focusAndSelect, injectAfterRender } from '#screens/shared/ui/focus';
import { EmployeePermissions } from '../employee-permissions';
import { EmployeeDetailStore } from './employee-detail-store';
import { SalaryStore } from './salary-store';

@Component({
  selector: 'app-salary-tab',
  imports: [UI_KIT],
  templateUrl: './salary-tab.html',
  styleUrl: './entry-row.css',
  styles: `
    .reduced {
      margin: var(--om-space-3);
    }
    @container content (width < 1000px) {
      app-stat {
        flex-basis: 30%;
      }
    }
  `,
  host: { class: 'om-stack' },
})
export class SalaryTab {
  protected readonly store = inject(SalaryStore);
  protected readonly detail = inject(EmployeeDetailStore);
  protected readonly permissions = inject(EmployeePermissions);
  protected readonly minutes = formatMinutes;
  protected readonly paymentModes = ['CASH', 'UPI', 'BANK', 'OTHER'];
  /**
   * Obtained while the component is constructed, because an inject function cannot be called later
   * from an event handler.
   */
  private readonly afterRender = injectAfterRender();

  /** The fields hold the rest of the pay by then, which a second Enter on the button would pay as well. */
  protected async recordPayment(fields: HTMLElement): Promise<void> {
    // The store is done only after any reload that changed pay calls for, so the fields have their
    // final amounts by then.
    await this.store.recordPayment();
    // Waits for the rendering, since text selected earlier would be replaced when the new amounts
    // reach the fields.
    this.afterRender(() => focusAndSelect(fields));
  }
}
