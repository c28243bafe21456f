import { Component, computed, input } from '@angular/core';
import { formatMoney } from '#screens/shared/format/numbers';

/** The amount to be paid, large enough to be read from the other side of the counter. */
@Component({
  selector: 'app-amount-display',
  template: `
    <dl>
      <dt class="om-eyebrow">{{ label() }}</dt>
      <dd class="om-num" [style.--characters]="text().length">{{ text() }}</dd>
    </dl>
  `,
  styles: `
    :host {
      display: block;
      container-type: inline-size;
      padding: var(--om-space-3) var(--om-space-4);
      background: var(--om-accent-soft);
    }
    dt {
      color: var(--om-accent);
    }
    dd {
      font-size: min(calc(var(--om-text-display) * 1.3), calc(165cqi / var(--characters)));
      font-weight: 700;
      letter-spacing: -0.03em;
      line-height: calc(var(--om-text-display) * 1.4);
    }
  `,
})
export class AmountDisplay {
  readonly label = input.required<string>();
  readonly amount = input.required<number>();

  protected readonly text = computed(() => formatMoney(this.amount()));
}
