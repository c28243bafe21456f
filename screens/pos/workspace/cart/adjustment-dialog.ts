import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { Option } from '#screens/shared/ui/option';
import { TypedText } from '../controls/typed-text';
import { type AdjustmentMode, BillAdjustment } from './bill-adjustment';

@Component({
  selector: 'app-adjustment-dialog',
  imports: [UI_KIT, TypedText],
  templateUrl: './adjustment-dialog.html',
  styles: 'app-segmented { width: 100%; }',
})
export class AdjustmentDialog {
  protected readonly adjustment = inject(BillAdjustment);
  protected readonly modes: Option<AdjustmentMode>[] = [
    { value: 'PERCENTAGE', label: '% Discount' },
    { value: 'FIXED_AMOUNT', label: '₹ Discount' },
    { value: 'RETURN_CASH', label: '₹ Return Cash' },
  ];
}
