import { DestroyRef, ElementRef, inject } from '@angular/core';
import { ModalStack } from '../dialogs/modal-stack';

/** While the calling field holds what it cannot take in yet, a press on a button that saves leads back to it instead. */
export function refuseSavingWhile(isUnfinished: () => boolean): void {
  const field = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const modals = inject(ModalStack);
  const refuse = (event: Event) => {
    const isInFront = (modals.top?.element ?? document.body).contains(field);
    if (isUnfinished() && isInFront && event.target instanceof Element && event.target.closest('[data-commits]')) {
      event.preventDefault();
      event.stopImmediatePropagation();
      field.querySelector('input')?.focus();
    }
  };
  window.addEventListener('click', refuse, { capture: true });
  inject(DestroyRef).onDestroy(() => window.removeEventListener('click', refuse, { capture: true }));
}
