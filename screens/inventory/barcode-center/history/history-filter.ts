import { computed, inject, Injectable, signal } from '@angular/core';
import { BarcodeCenterStore } from '../barcode-center-store';

/** Narrows the print history by a text and by the outcome of the print. */
@Injectable()
export class HistoryFilter {
  private readonly history = inject(BarcodeCenterStore).history;
  private readonly searchTexts = computed(() =>
    this.history().map((row) =>
      [row.product_name, row.barcode, row.barcode_id, row.template_id, row.printer_id, row.reason]
        .join('\n')
        .toLowerCase(),
    ),
  );

  readonly historyQuery = signal('');
  readonly historySuccess = signal<'' | '1' | '0'>('');
  readonly filteredHistory = computed(() => {
    const term = this.historyQuery().trim().toLowerCase();
    const success = this.historySuccess();
    const texts = this.searchTexts();
    return this.history().filter(
      (row, position) => texts[position]?.includes(term) && (success === '' || success === String(row.success)),
    );
  });
}
