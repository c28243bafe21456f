import { ElementRef, inject } from '@angular/core';

/** In milliseconds, as long as a double click may take. */
export const DOUBLE_PRESS = 500;

/**
 * Makes the calling button count a double click, or a key that is pressed twice or held down, as one press, and take none
 * while it works. The latter is not enough: the local core has often answered before the second press lands. The second
 * click is also dropped when the first one was on another button, such as the one that opened this button's dialog.
 */
export function ignoreRepeatedPresses(applies: () => boolean): void {
  const button = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const drop = (event: Event, isRepeat: boolean) => {
    if (isRepeat && applies()) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  let keyedAt = -DOUBLE_PRESS;
  const isSecondClick = ({ detail, isTrusted, timeStamp }: MouseEvent) => {
    // The browser makes a click of a key, too.
    const isOfKey = isTrusted && detail === 0;
    const isSecondKey = isOfKey && timeStamp - keyedAt < DOUBLE_PRESS;
    keyedAt = isOfKey ? timeStamp : keyedAt;
    return detail > 1 || isSecondKey;
  };
  // Capturing puts these before the listeners of the template that holds the button.
  button.addEventListener('click', (event) => drop(event, isSecondClick(event) || button.ariaBusy === 'true'), {
    capture: true,
  });
  button.addEventListener('keydown', (event) => drop(event, event.key === 'Enter' && event.repeat), { capture: true });
}
