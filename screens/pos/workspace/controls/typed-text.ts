import { afterEveryRender, Directive, ElementRef, inject, input, output } from '@angular/core';

/**
 * Binds an input to a text that its owner may filter or empty. A plain value binding misses the cases in which the
 * text ends up as it was: a letter typed into a field for digits, or a barcode typed and taken within one frame.
 */
@Directive({
  selector: 'input[appTypedText]',
  host: { autocomplete: 'off', spellcheck: 'false', '(input)': 'typed.emit(field.value)' },
})
export class TypedText {
  protected readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  readonly appTypedText = input.required<string | number>();
  readonly typed = output<string>();

  constructor() {
    afterEveryRender({ write: () => this.showText() });
  }

  private showText(): void {
    const text = String(this.appTypedText());
    const wasEmptied = this.field.value === '' && this.field === document.activeElement;
    // A number that begins with its point has no value yet.
    if (this.field.value !== text && !this.field.validity.badInput) {
      this.field.value = text;
      // What takes the place of an emptied text must give way to the next key.
      if (wasEmptied) {
        this.field.select();
      }
    }
  }
}
