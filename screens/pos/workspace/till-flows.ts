import { BillBooking } from './bills/bill-booking';
import { BillFigures } from './bills/bill-figures';
import { OpenBills } from './bills/open-bills';
import { UnansweredBills } from './bills/unanswered-bills';
import { UnbilledGoods } from './bills/unbilled-goods';
import { BillAdjustment } from './cart/bill-adjustment';
import { LineEditing } from './cart/line-editing';
import { ManualEntry } from './cart/manual-entry';
import { TillCommands } from './commands/till-commands';
import { CompletedBillFlow } from './completed-bills/completed-bill-flow';
import { BillingCounter } from './counters/billing-counter';
import { CashierCounter } from './counters/cashier-counter';
import { ExchangeFlow } from './exchange/exchange-flow';
import { ItemReturn } from './exchange/item-return';
import { ReturnChoices } from './exchange/return-choices';
import { Counter } from './frame/counter';
import { HostLink } from './frame/host-link';
import { InputQueue } from './frame/input-queue';
import { LeaveFlow } from './shift/leave-flow';
import { PosMessages } from './frame/pos-messages';
import { TillFocus } from './frame/till-focus';
import { DialogKeys } from './keyboard/dialog-keys';
import { RowKeys } from './keyboard/row-keys';
import { TillInput } from './keyboard/till-input';
import { TillKeyboard } from './keyboard/till-keyboard';
import { PaymentFlow } from './payment/payment-flow';
import { SaleCompletion } from './payment/sale-completion';
import { ProductSearch } from './scanning/product-search';
import { ScanFlow } from './scanning/scan-flow';
import { ScannedItems } from './scanning/scanned-items';
import { CashMovementFlow } from './shift/cash-movement-flow';
import { ShiftFlow } from './shift/shift-flow';
import { InventoryCheck } from './side-tasks/inventory-check';
import { TillAttendance } from './side-tasks/till-attendance';

/** What lives and ends with the page. The open bills and the shift's state outlive it. */
export const TILL_FLOWS = [
  BillAdjustment,
  BillBooking,
  BillFigures,
  BillingCounter,
  CashMovementFlow,
  CashierCounter,
  CompletedBillFlow,
  Counter,
  DialogKeys,
  ExchangeFlow,
  HostLink,
  InputQueue,
  InventoryCheck,
  ItemReturn,
  LeaveFlow,
  LineEditing,
  ManualEntry,
  OpenBills,
  PaymentFlow,
  PosMessages,
  ProductSearch,
  ReturnChoices,
  RowKeys,
  SaleCompletion,
  ScanFlow,
  ScannedItems,
  ShiftFlow,
  TillAttendance,
  TillCommands,
  TillFocus,
  TillInput,
  TillKeyboard,
  UnansweredBills,
  UnbilledGoods,
];
