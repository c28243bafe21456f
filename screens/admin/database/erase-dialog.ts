import { Component, inject, input } from '@angular/core';
import type { EraseCategory } from '#common/database/erase';
import type { Option } from '#screens/shared/ui/option';
import { UI_KIT } from '#screens/shared/ui-kit';
import { EraseStore } from './erase-store';

const ERASE_GROUPS: readonly { name: string; categories: Option<EraseCategory>[] }[] = [
  {
    name: 'Business Data',
    categories: [
      { value: 'PRODUCTS', label: 'Products' },
      { value: 'SUPPLIERS', label: 'Suppliers' },
      { value: 'PURCHASES', label: 'Purchases' },
      { value: 'INVENTORY', label: 'Inventory / Stock' },
      { value: 'BARCODE_DATA', label: 'Barcode / Print History' },
      { value: 'SALES', label: 'Sales / Bills' },
      { value: 'EXCHANGES', label: 'Exchanges' },
    ],
  },
  { name: 'Masters', categories: [{ value: 'MASTERS', label: 'Categories, Brands, Colors, Sizes & Units' }] },
  {
    name: 'Printing',
    categories: [
      { value: 'PRINTER_PROFILES', label: 'Printer Profiles' },
      { value: 'PRINTER_CALIBRATION', label: 'Printer Calibration' },
      { value: 'LABEL_TEMPLATES', label: 'Label Templates' },
      { value: 'BILL_TEMPLATES', label: 'Bill / Receipt Templates' },
    ],
  },
  {
    name: 'System / Local',
    categories: [
      { value: 'AUDIT_LOGS', label: 'Audit Logs' },
      { value: 'SYNC_QUEUES', label: 'Sync Queue / Inbox' },
    ],
  },
];

@Component({
  selector: 'app-erase-dialog',
  imports: [UI_KIT],
  templateUrl: './erase-dialog.html',
  styleUrl: './erase-dialog.css',
})
export class EraseDialog {
  readonly error = input.required<string>();
  readonly syncsOffSite = input.required<boolean>();

  protected readonly store = inject(EraseStore);
  protected readonly eraseGroups = ERASE_GROUPS;
}
