import { Component, inject } from '@angular/core';
import { PAYMENT_MODE_TEXTS } from '#common/sales/bill';
import { UI_KIT } from '#screens/shared/ui-kit';
import { TypedText } from '../controls/typed-text';
import { CompletedBillFlow } from './completed-bill-flow';

@Component({
  selector: 'app-completed-bill-dialog',
  imports: [UI_KIT, TypedText],
  templateUrl: './completed-bill-dialog.html',
})
export class CompletedBillDialog {
  protected readonly flow = inject(CompletedBillFlow);
  protected readonly modeTexts = PAYMENT_MODE_TEXTS;
}
