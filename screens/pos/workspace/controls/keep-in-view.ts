import { afterRenderEffect, Directive, ElementRef, inject, input } from '@angular/core';

/** Scrolls an element into view whenever it becomes the current one of its list. */
@Directive({ selector: '[appKeepInView]' })
export class KeepInView {
  readonly appKeepInView = input.required<boolean>();

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterRenderEffect(() => {
      if (this.appKeepInView()) {
        element.scrollIntoView({ block: 'nearest' });
      }
    });
  }
}
