import { Directive, effect, ElementRef, inject, input, output } from '@angular/core';
import { finiteNumber } from '#common/plain-values';

/**
 * A number field that reports every keystroke, an empty text as 0. What the store makes of the value is shown only
 * once the field is left, so that clearing it does not put a 0 in front of the next digit.
 */
@Directive({
  selector: 'input[appNumber]',
  host: {
    type: 'number',
    class: 'om-input om-num',
    '(input)': 'report()',
    '(blur)': 'settle()',
  },
})
export class NumberInput {
  readonly appNumber = input.required<number | null>();
  readonly typed = output<number>();

  protected readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  private typing = false;

  constructor() {
    effect(() => this.show(this.appNumber()));
  }

  protected report(): void {
    this.typing = true;
    this.typed.emit(finiteNumber(this.field.valueAsNumber));
  }

  protected settle(): void {
    this.typing = false;
    this.show(this.appNumber());
  }

  private show(value: number | null): void {
    if (!this.typing) {
      this.field.value = String(value ?? '');
    }
  }
}
