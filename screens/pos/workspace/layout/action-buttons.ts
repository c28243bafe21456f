/*
 * Builds action bar entries for a till. The entry of a keyed action is looked up by its name in
 * the tables here and in the shared key defaults, and its click goes through the shortcut route,
 * while the attendance entry is written out whole.
 */
import { DEFAULT_POS_SHORTCUTS, type PosAction } from '#common/sales/pos-shortcuts';
import type { ButtonLook } from '#screens/shared/ui/button';
import type { TillActions } from '../keyboard/till-actions';
import type { TillAttendance } from '../side-tasks/till-attendance';
import type { BarAction } from './action-bar';

const ICONS: Record<PosAction, string> = {
  SCAN: 'upc-scan',
  NEW_BILL: 'plus-lg',
  CUSTOMER: 'person',
  EDIT_BILL: 'pencil',
  QUANTITY: 'plus-slash-minus',
  DISCOUNT: 'percent',
  EXCHANGE: 'arrow-left-right',
  PAYMENT: 'wallet2',
  INVENTORY_CHECK: 'box-seam',
  REPRINT: 'printer',
  CANCEL_BILL: 'x-circle',
  MANUAL_ITEM: 'keyboard',
};
/**
 * An action without an entry here gets an undefined look.
 */
const LOOKS: Partial<Record<PosAction, ButtonLook>> = { PAYMENT: 'primary', CANCEL_BILL: 'danger-outline' };

/** The button of an action that has a function key, marked with its default key. */
export function configuredButton(actions: TillActions, action: PosAction, label: string): BarAction {
  return {
    label,
    icon: ICONS[action],
    key: DEFAULT_POS_SHORTCUTS[action],
    look: LOOKS[action],
    shown: actions.allows(action),
    run: () => actions.executeConfiguredShortcut(action),
  };
}

export function attendanceButton(attendance: TillAttendance): BarAction {
  return { label: 'Attendance', icon: 'calendar-check', key: 'Ctrl+A', run: () => attendance.openAttendance() };
}
