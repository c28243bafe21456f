import { focusNextControl } from './focus';

const CLICKED_BY_ENTER = 'button, a';
const FOCUSABLE = 'a, button, input, select, textarea, [tabindex]';
const CLICKED_BY_SPACE = 'button, input[type="checkbox"], input[type="radio"]';

/** Presses a key that was held back once more, wherever the focus is now. */
export function pressAgain(press: KeyboardEvent): void {
  if (hearAgain(press)) {
    actAsBrowser(press);
  }
}

/** Answers whether the browser's own action is still wanted. */
export function hearAgain({ key, code, shiftKey, ctrlKey, altKey, repeat }: KeyboardEvent): boolean {
  const keys = { key, code, shiftKey, ctrlKey, altKey, repeat };
  const event = new KeyboardEvent('keydown', { ...keys, bubbles: true, cancelable: true });
  return (document.activeElement ?? document.body).dispatchEvent(event);
}

/** The browser types, clicks, submits and moves the focus only for a real key. */
export function actAsBrowser({ key, shiftKey, ctrlKey, altKey }: KeyboardEvent): void {
  const control = document.activeElement;
  if (!(control instanceof HTMLElement) || ctrlKey || altKey) {
    return;
  }
  if (key === 'Tab') {
    focusNextControl(control, shiftKey ? -1 : 1);
  } else if (
    (key === 'Enter' && control.matches(CLICKED_BY_ENTER)) ||
    (key === ' ' && control.matches(CLICKED_BY_SPACE))
  ) {
    control.click();
  } else if (key === 'Enter' && control instanceof HTMLInputElement) {
    control.form?.requestSubmit();
  } else if (!control.matches(':read-write')) {
    // The browser's commands would change the text field that had the focus before.
    return;
  } else if (key.length === 1) {
    document.execCommand('insertText', false, key);
  } else if (key === 'Backspace' || key === 'Delete') {
    document.execCommand(key === 'Delete' ? 'forwardDelete' : 'delete');
  }
}

/** Clicks what was clicked before, if it is still there. */
export function clickAgain(target: Element): void {
  const mouseEvent = (type: string) => new MouseEvent(type, { bubbles: true, cancelable: true });
  if (!target.isConnected || target.closest(':disabled')) {
    return;
  }
  if (target.dispatchEvent(mouseEvent('mousedown'))) {
    target.closest<HTMLElement>(FOCUSABLE)?.focus();
  }
  target.dispatchEvent(mouseEvent('click'));
}
