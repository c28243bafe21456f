import { computed, inject, Injectable, signal } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { SaleDetailsLine } from '#common/sales/sale-details';
import type { SalesHistoryRow } from '#common/sales/sales-history';
import { AccessService } from '#screens/shared/access/access-service';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';
import { Busy } from '#screens/shared/state/busy';
import { SalesHistoryStore } from './sales-history-store';
import { isBill, type LinesBySale, salesWorkbook } from './sales-workbook';

/** Saves the listed sales as a spreadsheet workbook. */
@Injectable()
export class SalesExport {
  private readonly access = inject(AccessService);
  private readonly history = inject(SalesHistoryStore);
  private readonly job = new Busy();

  readonly running = this.job.active;
  /** From 0 to 1. */
  readonly progress = signal(0);
  readonly canExport = computed(
    () => this.access.canAction('SALES_EXPORT') && !this.history.loading() && !this.history.isUnknown(),
  );

  async exportExcel(): Promise<void> {
    const pos = desktopBridge()?.pos;
    if (!pos || !this.canExport()) {
      return;
    }
    // Taken together, so that a change of filter meanwhile cannot put another period's summary beside these rows.
    const listed = { rows: this.history.rows(), summary: this.history.summary() };
    const fileName = `ormida-sales-${this.history.filterState().customFrom || 'export'}.xlsx`;
    await this.job.run(() =>
      this.history.feedback.attempt('Unable to export sales.', async () => {
        const lines = await this.readLines(pos, listed.rows.filter(isBill));
        const { default: writeWorkbook } = await import('write-excel-file/browser');
        await writeWorkbook(salesWorkbook(listed, lines)).toFile(fileName);
      }),
    );
  }

  /** One bill at a time, which leaves the core free for the tills in between. */
  private async readLines(pos: DesktopBridge['pos'], bills: SalesHistoryRow[]): Promise<LinesBySale> {
    const lines = new Map<string, SaleDetailsLine[]>();
    this.progress.set(0);
    for (const { id } of bills) {
      lines.set(id, (await pos.getSale(id)).items);
      // In whole percent: the screen need not be drawn again for each of 2,000 bills.
      this.progress.set(Math.floor((100 * lines.size) / bills.length) / 100);
    }
    return lines;
  }
}
