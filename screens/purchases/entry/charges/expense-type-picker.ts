import { Component, computed, ElementRef, inject, input, viewChild } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import type { PurchaseCharge } from '#common/purchases/purchase';
import { keepsFocus } from '#screens/shared/ui/focus';
import { refuseSavingWhile } from '#screens/shared/ui/refuse-saving';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ChargesStore } from './charges-store';

@Component({
  selector: 'app-expense-type-picker',
  imports: [UI_KIT],
  templateUrl: './expense-type-picker.html',
  styles: `
    :host {
      display: block;
    }
    .om-menu {
      width: 280px;
    }
    input {
      margin-bottom: var(--om-space-1);
    }
    p {
      padding: var(--om-space-2);
    }
  `,
  host: { class: 'om-anchor', '(focusout)': 'closeWhenLeft($event)', '(keydown.escape)': 'close()' },
})
export class ExpenseTypePicker {
  readonly row = input.required<PurchaseCharge>();

  protected readonly store = inject(ChargesStore);
  protected readonly open = computed(() => this.store.pickerRowId() === this.row().id);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly opener = viewChild.required<ElementRef<HTMLElement>>('opener');

  constructor() {
    // Until then the row still has its earlier type.
    refuseSavingWhile(this.store.creating.active);
  }

  protected choose(master: Master): void {
    this.store.chooseType(this.row().id, master);
    this.close();
  }

  protected async takeTyped(): Promise<void> {
    await this.store.takeTypedType(this.row().id);
    this.returnFocus();
  }

  protected async create(): Promise<void> {
    await this.store.createAndSelectExpenseType(this.row().id);
    this.returnFocus();
  }

  private returnFocus(): void {
    if (!this.open() && keepsFocus(this.host)) {
      this.opener().nativeElement.focus();
    }
  }

  protected close(): void {
    this.store.closePicker();
    this.opener().nativeElement.focus();
  }

  protected closeWhenLeft({ currentTarget, relatedTarget }: FocusEvent): void {
    const staysInside =
      currentTarget instanceof Node && relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
    if (this.open() && !staysInside) {
      this.store.closePicker();
    }
  }
}
