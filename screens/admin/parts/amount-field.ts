import {
  afterRenderEffect,
  booleanAttribute,
  Component,
  type ElementRef,
  input,
  model,
  viewChild,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { Field } from '#screens/shared/ui/field';

/** A labelled amount in rupees; null while the field is empty. */
@Component({
  selector: 'app-amount-field',
  imports: [Field, FormsModule],
  template: `
    <app-field [label]="label()" [required]="required()" [hint]="hint()">
      <div class="om-input-group">
        <span>₹</span>
        <input
          #field
          type="number"
          class="om-num"
          [attr.min]="min()"
          step="0.01"
          [placeholder]="placeholder()"
          [disabled]="disabled()"
          [(ngModel)]="value"
        />
      </div>
    </app-field>
  `,
  styles: ':host { min-width: 0; }',
})
export class AmountField {
  readonly label = input.required<string>();
  readonly hint = input<string>();
  readonly placeholder = input('');
  readonly min = input<number | null>(0);
  readonly required = input(false, { transform: booleanAttribute });
  readonly disabled = input(false);
  readonly value = model.required<number | null>();

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  constructor() {
    afterRenderEffect(() => this.keepSelected());
  }

  /** An amount that a late answer changes under the cursor loses its selection, and typing would add digits to it. */
  private keepSelected(): void {
    const field = this.field().nativeElement;
    const value = this.value();
    if (value !== null && value !== field.valueAsNumber && field === document.activeElement) {
      // `ngModel` writes its value a microtask after the render.
      queueMicrotask(() => {
        field.select();
      });
    }
  }
}
