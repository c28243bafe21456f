import { DestroyRef, ElementRef, inject } from '@angular/core';
import { ModalStack } from '../dialogs/modal-stack';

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

function isWrongSign({ validity, min, valueAsNumber }: HTMLInputElement): boolean {
  return validity.rangeUnderflow && Number(min) >= 0 && valueAsNumber < 0;
}

/** Asks at each press on a button that saves. Only the dialog in front counts, or the page without one. */
function refuseSavingIf(leadsBack: (front: HTMLElement) => boolean): void {
  const modals = inject(ModalStack);
  const refuse = (event: Event) => {
    const saves = event.target instanceof Element && event.target.closest('[data-commits]');
    if (saves && leadsBack(modals.top?.element ?? document.body)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  window.addEventListener('click', refuse, { capture: true });
  inject(DestroyRef).onDestroy(() => window.removeEventListener('click', refuse, { capture: true }));
}
