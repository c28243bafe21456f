import { Directive, effect, ElementRef, inject, input } from '@angular/core';
import { injectAfterRender } from './focus';

/** Lets nobody change the fields inside while their save is under way, since its answer would discard the change. */
@Directive({ selector: '[appLockedWhile]', host: { '[inert]': 'appLockedWhile()' } })
export class LockedWhile {
  readonly appLockedWhile = input.required<boolean>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const afterRender = injectAfterRender();
    let focused: HTMLElement | null = null;
    effect(() => {
      if (this.appLockedWhile()) {
        focused = element.querySelector<HTMLElement>(':focus');
        return;
      }
      afterRender(() => {
        if (document.activeElement === document.body) {
          focused?.focus();
        }
      });
    });
  }
}
