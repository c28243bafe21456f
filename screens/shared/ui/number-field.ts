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
import { Field } from './field';

/** A labelled amount or count. An emptied field holds null. */
@Component({
  selector: 'app-number-field',
  imports: [Field, FormsModule],
  template: `
    <app-field [label]="label()" [required]="required()" [invalid]="invalid()" [hint]="hint()">
      <div class="om-input-group">
        @if (unit() === '₹') {
          <span aria-hidden="true">₹</span>
        }
        <input
          #field
          type="number"
          class="om-num"
          [attr.min]="min()"
          [attr.max]="max()"
          [step]="unit() ? 0.01 : 1"
          [placeholder]="placeholder()"
          [readOnly]="readonly()"
          [disabled]="disabled()"
          [(ngModel)]="value"
        />
        @if (unit() === '%') {
          <span aria-hidden="true">%</span>
        }
      </div>
    </app-field>
  `,
  styles: ':host { display: block; min-width: 0; }',
})
export class NumberField {
  readonly label = input.required<string>();
  readonly value = model.required<number | null>();
  /** A field without a unit counts in whole steps. */
  readonly unit = input<'₹' | '%'>();
  readonly min = input<number | null>(0);
  readonly max = input<number>();
  readonly hint = input<string>();
  readonly placeholder = input('');
  readonly invalid = input(false);
  readonly readonly = input(false);
  readonly disabled = input(false);
  readonly required = input(false, { transform: booleanAttribute });

  private readonly field = viewChild.required<ElementRef<HTMLInputElement>>('field');

  constructor() {
    afterRenderEffect(() => this.keepSelected());
  }

  /** A number that a late answer changes under the cursor loses its selection, and typing would add digits to it. */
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
