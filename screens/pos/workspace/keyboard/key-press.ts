import { mayBeginScan } from '#common/barcodes/key-run';
import { latinKey } from '#screens/shared/ui/latin-key';
import { NUMBER_FIELD } from '#screens/shared/ui/number-selection';
import { TAB_NUMBER_KEY } from '../commands/till-commands';
import { SCAN_FIELD } from '../frame/till-focus';

const ENTRY_FIELDS = 'input, textarea, select, [contenteditable="true"], [role="textbox"]';
/** Commands, but for the text where there is any. */
const TEXT_KEYS = ['Ctrl+A', 'Del'];
const LOCKED_FIELDS = ':disabled, [readonly], [aria-disabled="true"]';

/** What the till needs to know of a pressed key. */
export interface KeyPress {
  key: string;
  /** Ctrl without Alt or Meta. */
  ctrl: boolean;
  /** Ctrl, Alt or Meta. */
  modified: boolean;
  /** 1 to 9, unless Meta is held. */
  digit: number | null;
  /** How the till's table of commands names this key, if it is in there. */
  command: string | null;
  /** An entry field, but for the scan field while it is empty: there the till's own keys act. */
  isTypingTarget: boolean;
  target: Element | null;
}

/** Whoever takes cash may have typed it into the scan field. */
export function readKeyPress(event: KeyboardEvent, takesCash: boolean, isCommand: (name: string) => boolean): KeyPress {
  const target = event.target instanceof Element ? event.target : null;
  const isField = target?.closest(ENTRY_FIELDS)?.matches(LOCKED_FIELDS) === false;
  const isTypingTarget = isField && !hasNoText(target);
  const key = event.code === 'Space' ? ' ' : event.ctrlKey ? latinKey(event) : event.key;
  const press = {
    key,
    ctrl: event.ctrlKey && !event.altKey && !event.metaKey,
    modified: event.ctrlKey || event.altKey || event.metaKey,
    digit: /^[1-9]$/.test(key) && !event.metaKey ? Number(key) : null,
    isTypingTarget,
    target,
  };
  const isText = key === ' ' && isTypingTarget && takesSpace(target, takesCash);
  const name = isText ? '' : nameOf(press, event.shiftKey);
  return { ...press, command: isCommand(name) ? name : null };
}

/** As the till's table of commands writes it. Empty for a key that belongs to a text. */
function nameOf({ key, ctrl, modified, digit, isTypingTarget }: Omit<KeyPress, 'command'>, shift: boolean) {
  if (key === ' ') {
    return 'Space';
  }
  if (modified && digit !== null) {
    return TAB_NUMBER_KEY;
  }
  if (key === 'Tab' && ctrl) {
    return shift ? 'Ctrl+Shift+Tab' : 'Ctrl+Tab';
  }
  const plainName = key === 'Delete' ? 'Del' : key;
  const name = ctrl && key.length === 1 ? `Ctrl+${key.toUpperCase()}` : plainName;
  return isTypingTarget && TEXT_KEYS.includes(name) ? '' : name;
}

function hasNoText(target: Element | null): boolean {
  return target instanceof HTMLInputElement && target.id === SCAN_FIELD && target.value === '';
}

/**
 * Outside a dialog, Space is the payment key behind a quantity, an amount and an empty name. In the scan field it is so
 * behind a text that found nothing, which comes back selected, and behind a code. A short number may be cash, or begin
 * "1020 kurti": there the first Space is text, and a second one the payment key.
 */
function takesSpace(target: Element | null, takesCash: boolean): boolean {
  if (!(target instanceof HTMLInputElement) || target.closest('app-dialog, app-drawer')) {
    return true;
  }
  const { id, value, selectionStart, selectionEnd } = target;
  const isSelected = selectionStart === 0 && selectionEnd === value.length;
  const isDone = isSelected || (takesCash && /^(\d{6,}|[\d.]+ )$/.test(value));
  return value !== '' && !target.matches(NUMBER_FIELD) && !(id === SCAN_FIELD && isDone);
}

/** What goes on in the scan field while earlier scans wait for their answers. */
export function isScanText(press: KeyPress): boolean {
  const { key, modified, isTypingTarget, command, target } = press;
  const isText = key.length === 1 && !command && (isTypingTarget || mayBeginScan(key));
  const isPartOfScan = isText || key === 'Enter' || (key === 'Backspace' && isTypingTarget);
  return target?.id === SCAN_FIELD && !modified && isPartOfScan;
}

/** The keys that belong to the till at all times. Not even under a dialog may they reach the browser. */
export function isTillKey({ key, command }: KeyPress): boolean {
  return key === 'Escape' || command !== null;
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
