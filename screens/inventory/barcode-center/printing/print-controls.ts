import { Component, effect, type ElementRef, inject, viewChild } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { LabelPrintStore } from './label-print-store';

@Component({
  selector: 'app-print-controls',
  imports: [UI_KIT],
  templateUrl: './print-controls.html',
  styles: `
    .template {
      width: clamp(156px, 15cqi, 200px);
    }
    .printer {
      width: clamp(96px, 100cqi - 800px, 160px);
    }
    .copies {
      width: 88px;
    }
    select,
    input {
      text-overflow: ellipsis;
    }
  `,
  host: { class: 'om-row om-row--bottom' },
})
export class PrintControls {
  protected readonly store = inject(LabelPrintStore);

  private readonly copiesField = viewChild.required<ElementRef<HTMLInputElement>>('copies');

  constructor() {
    // Written only while nothing is typed: a binding would rewrite the text under the user's fingers.
    effect(() => {
      if (this.store.typedCopies() === undefined) {
        this.copiesField().nativeElement.valueAsNumber = this.store.pendingCopies();
      }
    });
  }
}
