import { afterEveryRender, DestroyRef, ElementRef, inject } from '@angular/core';
import { ModalStack } from '../dialogs/modal-stack';

const SAVE_KEY = 'ormida-save-key';

/** Whether the save key may save now. The fields answer it as they answer a press on a button that saves. */
export function saveKeyMaySave(): boolean {
  return window.dispatchEvent(new Event(SAVE_KEY, { cancelable: true }));
}

/** While the calling field holds what it cannot take in yet, a press on a button that saves leads back to it instead. */
export function refuseSavingWhile(isUnfinished: () => boolean): void {
  const field = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  refuseSavingIf((front) => {
    const refuses = isUnfinished() && front.contains(field);
    if (refuses) {
      field.querySelector('input')?.focus();
    }
    return refuses;
  });
}

/**
 * The same for every field that holds a negative number where none can be, or what the browser cannot read, such as a
 * time without its AM or PM: the browser hands it on as an empty text.
 */
export function refuseSavingWrongInput(): void {
  refuseSavingIf((front) => {
    const field = [...front.querySelectorAll('input')].find((input) => input.validity.badInput || isWrongSign(input));
    return field?.reportValidity() === false;
  });
}

/** A save that is refused with a message leads to the first wrong field, however far it is from the button. */
export function leadToWrongField(): void {
  let saved: HTMLElement | null = null;
  refuseSavingIf((front) => {
    saved = front;
    return false;
  });
  // Whoever has gone on meanwhile is left alone.
  ['keydown', 'pointerdown'].forEach((type) => {
    window.addEventListener(type, () => (saved = null), { capture: true });
  });
  afterEveryRender(() => {
    // A scan field tells of the last scan, not of what is saved.
    const field = saved?.querySelector<HTMLElement>('[aria-invalid="true"]:not([data-takes-scans])');
    if (field && !field.closest('[inert]') && saved?.querySelector('app-banner[role="alert"]')) {
      saved = null;
      field.focus();
    }
  });
}

function isWrongSign({ validity, min, valueAsNumber }: HTMLInputElement): boolean {
  return validity.rangeUnderflow && Number(min) >= 0 && valueAsNumber < 0;
}

/** Asks at each press on a button that saves or of the save key. Only the dialog in front counts, or else the page. */
function refuseSavingIf(leadsBack: (front: HTMLElement) => boolean): void {
  const modals = inject(ModalStack);
  const refuse = (event: Event) => {
    const isPress = event.target instanceof Element && event.target.closest('[data-commits]');
    if ((isPress || event.type === SAVE_KEY) && leadsBack(modals.top?.element ?? document.body)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  const events = ['click', SAVE_KEY];
  events.forEach((type) => window.addEventListener(type, refuse, { capture: true }));
  inject(DestroyRef).onDestroy(() => {
    events.forEach((type) => window.removeEventListener(type, refuse, { capture: true }));
  });
}
