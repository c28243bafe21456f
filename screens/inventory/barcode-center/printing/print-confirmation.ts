import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { LabelPrintStore } from './label-print-store';

@Component({
  selector: 'app-print-confirmation',
  imports: [UI_KIT],
  templateUrl: './print-confirmation.html',
})
export class PrintConfirmation {
  protected readonly store = inject(LabelPrintStore);
}
