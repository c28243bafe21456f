import type { PosAction } from '#common/sales/pos-shortcuts';

export const POS_SHORTCUT_ACTIONS: readonly { action: PosAction; label: string; description: string }[] = [
  { action: 'SCAN', label: 'Scan / Search', description: 'Focus the barcode, SKU or product search field.' },
  { action: 'NEW_BILL', label: 'New Bill', description: 'Open a new POS bill tab.' },
  { action: 'CUSTOMER', label: 'Customer', description: 'Open customer selection.' },
  { action: 'EDIT_BILL', label: 'Edit Bill', description: 'Scan a completed receipt and edit the bill.' },
  { action: 'QUANTITY', label: 'Quantity', description: 'Edit quantity for the selected item.' },
  { action: 'DISCOUNT', label: 'Discount', description: 'Open bill discount entry.' },
  { action: 'EXCHANGE', label: 'Exchange', description: 'Open exchange / return workflow.' },
  { action: 'PAYMENT', label: 'Payment', description: 'Open payment for the active bill.' },
  { action: 'INVENTORY_CHECK', label: 'Inventory Check', description: 'Scan an item to check stock.' },
  { action: 'REPRINT', label: 'Reprint', description: 'Reprint the latest completed bill.' },
  {
    action: 'CANCEL_BILL',
    label: 'Cancel Bill',
    description: 'Scan a completed receipt and cancel it with stock restoration.',
  },
  { action: 'MANUAL_ITEM', label: 'Manual Item', description: 'Add a non-inventory manual item.' },
];
