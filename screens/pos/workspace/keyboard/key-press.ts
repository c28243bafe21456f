import { mayBeginScan } from '#common/barcodes/key-run';
import type { PosAction } from '#common/sales/pos-shortcuts';
import { SCAN_FIELD } from '../frame/till-focus';

const ENTRY_FIELDS = 'input, textarea, select, [contenteditable="true"], [role="textbox"]';
const LOCKED_FIELDS = ':disabled, [readonly], [aria-disabled="true"]';

/** What the till needs to know of a pressed key. */
export interface KeyPress {
  key: string;
  shift: boolean;
  /** Ctrl without Alt or Meta. */
  ctrl: boolean;
  /** Ctrl, Alt or Meta. */
  modified: boolean;
  /** 1 to 9, unless Meta is held. */
  digit: number | null;
  action: PosAction | undefined;
  /** An entry field, but for the scan field while it is empty: there the till's own keys act. */
  isTypingTarget: boolean;
  /** Space outside an entry field, or where the scan field has no text for it. */
  isSpaceAction: boolean;
  target: Element | null;
}

export function readKeyPress(event: KeyboardEvent, action: PosAction | undefined): KeyPress {
  const target = event.target instanceof Element ? event.target : null;
  const isField = target?.closest(ENTRY_FIELDS)?.matches(LOCKED_FIELDS) === false;
  const isTypingTarget = isField && !hasNoText(target);
  const key = event.code === 'Space' ? ' ' : event.key;
  return {
    key,
    shift: event.shiftKey,
    ctrl: event.ctrlKey && !event.altKey && !event.metaKey,
    modified: event.ctrlKey || event.altKey || event.metaKey,
    digit: /^[1-9]$/.test(key) && !event.metaKey ? Number(key) : null,
    action,
    isTypingTarget,
    isSpaceAction: key === ' ' && (!isTypingTarget || hasNoText(target, { evenSelected: true })),
    target,
  };
}

/** A text that found nothing comes back selected, and leaves Space the payment key. */
function hasNoText(target: Element | null, { evenSelected = false } = {}): boolean {
  if (!(target instanceof HTMLInputElement) || target.id !== SCAN_FIELD) {
    return false;
  }
  const { value, selectionStart, selectionEnd } = target;
  return value === '' || (evenSelected && selectionStart === 0 && selectionEnd === value.length);
}

/** What goes on in the scan field while earlier scans wait for their answers. */
export function isScanText(press: KeyPress): boolean {
  const { key, modified, isTypingTarget, isSpaceAction, target } = press;
  const isText = key.length === 1 && !isSpaceAction && (isTypingTarget || mayBeginScan(key));
  const isPartOfScan = isText || key === 'Enter' || (key === 'Backspace' && isTypingTarget);
  return target?.id === SCAN_FIELD && !modified && isPartOfScan;
}

export function isCtrl(press: KeyPress, key: string): boolean {
  return press.ctrl && press.key.toLowerCase() === key;
}

/** The keys that belong to the till at all times. Not even under a dialog may they reach the browser. */
export function isTillKey(press: KeyPress): boolean {
  return (
    press.key === 'Escape' ||
    press.action !== undefined ||
    press.isSpaceAction ||
    ['t', 'w', 'tab'].some((key) => isCtrl(press, key)) ||
    (isCtrl(press, 'a') && !press.isTypingTarget) ||
    (press.modified && press.digit !== null)
  );
}

export function arrowStep({ key }: KeyPress): 1 | -1 | undefined {
  if (key === 'ArrowDown') {
    return 1;
  }
  return key === 'ArrowUp' ? -1 : undefined;
}

/** What a key does. Undefined when it is left to the focused control. */
export type KeyEffect = (() => unknown) | undefined;

export const NOTHING: KeyEffect = () => undefined;
