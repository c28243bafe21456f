import { ElementRef, inject } from '@angular/core';

/**
 * Makes the calling button count a double click, or an Enter that is held down, as one press, and take none while it
 * works. The latter is not enough: the local core has often answered before the second click lands. The second click is
 * also dropped when the first one was on another button, such as the one that opened this button's dialog.
 */
export function ignoreRepeatedPresses(applies: () => boolean): void {
  const button = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const drop = (event: Event, isRepeat: boolean) => {
    if (isRepeat && applies()) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  // Capturing puts these before the listeners of the template that holds the button.
  button.addEventListener('click', (event) => drop(event, event.detail > 1 || button.ariaBusy === 'true'), {
    capture: true,
  });
  button.addEventListener('keydown', (event) => drop(event, event.key === 'Enter' && event.repeat), { capture: true });
}
