/*
 * Shows one printer with its facts and reports two wishes, to make it the default and to remove
 * it. It carries out neither itself.
 */
import { Component, input, output } from '@angular/core';
import type { PrinterRow } from '#common/labels/printer-records';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BoundValue } from '../controls/bound-value';
import { injectWriteAccess } from '../frame/write-access';

/** One printer in the label or the receipt section. Its content is its buttons but "Remove". */
@Component({
  selector: 'app-printer-card',
  imports: [UI_KIT, BoundValue],
  templateUrl: './printer-card.html',
  styleUrl: './printer-card.css',
  host: {
    class: 'om-card',
    role: 'group',
    '[class.is-default]': 'isDefault()',
    '[attr.aria-label]': 'printer().printer_name',
  },
})
export class PrinterCard {
  readonly printer = input.required<PrinterRow>();
  readonly kind = input.required<'Label' | 'Receipt'>();
  readonly isDefault = input.required<boolean>();
  readonly facts = input.required<readonly { name: string; value: string | number }[]>();
  /**
   * The outputs carry no value, because the parent that bound the printer knows which card spoke.
   */
  readonly madeDefault = output();
  readonly removed = output();

  /**
   * Taken from the shared write access, so a parent need not pass it in.
   */
  protected readonly canWrite = injectWriteAccess();
}
