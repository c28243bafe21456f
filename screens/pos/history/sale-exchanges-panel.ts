import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';
import { SaleDetailsStore } from './sale-details-store';
import { SaleReprint } from './sale-reprint';
import { exactTime, statusTone } from './sale-texts';

/** The credit that a bill spent, and the returns made against it. */
@Component({
  selector: 'app-sale-exchanges-panel',
  imports: [UI_KIT, RouterLink],
  templateUrl: './sale-exchanges-panel.html',
  styleUrl: './dense-table.css',
})
export class SaleExchangesPanel {
  protected readonly store = inject(SaleDetailsStore);
  protected readonly reprints = inject(SaleReprint);
  protected readonly exactTime = exactTime;
  protected readonly statusTone = statusTone;
}
