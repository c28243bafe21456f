import { afterEveryRender, Directive, ElementRef, inject, input } from '@angular/core';

/**
 * Keeps a control on the value that its owner really holds, also when the owner refuses or corrects an entry.
 * A box is left alone while the user types in it, since the way to 100 leads through 1 and 10.
 */
@Directive({
  selector: '[appBoundValue]',
  host: { '(input)': 'startTyping()', '(blur)': 'endTyping()', '(keydown.enter)': 'endTyping()' },
})
export class BoundValue {
  readonly appBoundValue = input.required<string | number | boolean | null | undefined>();

  private isTyping = false;
  private readonly control = inject<ElementRef<HTMLInputElement | HTMLSelectElement>>(ElementRef).nativeElement;

  constructor() {
    afterEveryRender({
      write: () => {
        this.show();
      },
    });
  }

  protected startTyping(): void {
    this.isTyping = true;
  }

  protected endTyping(): void {
    this.isTyping = false;
  }

  private show(): void {
    const { control } = this;
    const isInput = control instanceof HTMLInputElement;
    const text = String(this.appBoundValue() ?? '');
    if (isInput && ['checkbox', 'radio'].includes(control.type)) {
      control.checked = Boolean(this.appBoundValue());
    } else if (control.value !== text && !(isInput && this.isTyping)) {
      control.value = text;
    }
  }
}
