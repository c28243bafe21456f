import { afterNextRender, DestroyRef, Directive, ElementRef, inject, Injector } from '@angular/core';

const CONTROLS = ':is(input, select, textarea, button, [tabindex]):not(:disabled, [tabindex="-1"])';

/** Focuses a control, or the first control inside a wrapper, and selects what an input holds. */
export function focusAndSelect(element: HTMLElement | null | undefined): void {
  const control = element?.matches('input, select, textarea, button, a, [tabindex]') ? element : controlsIn(element)[0];
  control?.focus();
  if (control instanceof HTMLInputElement) {
    control.select();
  }
}

/** Whether a late answer may still move the focus on from an element: the user has gone to no other control since. */
export function keepsFocus(element: HTMLElement): boolean {
  return document.activeElement === document.body || element.contains(document.activeElement);
}

/** Moves the focus to the control that follows an element in the page, or to the one before it. */
export function focusNextControl(element: HTMLElement, step: 1 | -1 = 1): void {
  const direction = step > 0 ? Node.DOCUMENT_POSITION_FOLLOWING : Node.DOCUMENT_POSITION_PRECEDING;
  const others = controlsIn(document.body).filter((control) => element.compareDocumentPosition(control) & direction);
  others.at(step > 0 ? 0 : -1)?.focus();
}

function controlsIn(element: HTMLElement | null | undefined): HTMLElement[] {
  return [...(element?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])].filter((control) => control.checkVisibility());
}

/** Answers a function that runs a step once the state changed so far is on screen, such as focusing a new row. */
export function injectAfterRender(): (step: () => void) => void {
  const injector = inject(Injector);
  const lifetime = inject(DestroyRef);
  return (step) => {
    if (!lifetime.destroyed) {
      afterNextRender(step, { injector });
    }
  };
}

/** Takes the focus when it appears. */
@Directive({ selector: '[appAutofocus]' })
export class Autofocus {
  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      // `ngModel` writes its value a microtask after the render, which would undo an earlier selection.
      queueMicrotask(() => {
        focusAndSelect(element);
      });
    });
  }
}
