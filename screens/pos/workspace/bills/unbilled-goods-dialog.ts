import { Component, computed, inject } from '@angular/core';
import { withoutNoise } from '#common/money';
import { sum } from '#common/plain-values';
import { UI_KIT } from '#screens/shared/ui-kit';
import { Counter } from '../frame/counter';
import { missedText } from './missed-scans';
import { PosWorkspaceStore } from './pos-workspace-store';
import { UnbilledGoods } from './unbilled-goods';

/** Only Del and Esc answer it: the keys that follow were meant for the payment. */
@Component({
  selector: 'app-unbilled-goods-dialog',
  imports: [UI_KIT],
  templateUrl: './unbilled-goods-dialog.html',
  styleUrl: './unbilled-goods-dialog.css',
})
export class UnbilledGoodsDialog {
  private readonly store = inject(PosWorkspaceStore);

  protected readonly manualItemKey = inject(Counter).shortcutLabel('MANUAL_ITEM');
  protected readonly goods = inject(UnbilledGoods);
  protected readonly missedText = missedText;
  protected readonly pieces = computed(() => withoutNoise(sum(this.store.lines(), (line) => line.quantity)));
}
