import { Component, inject } from '@angular/core';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
import { UI_KIT } from '#screens/shared/ui-kit';
import { onPageReopened } from '../parts/page-reopened';
import { ExpenseForm } from './expense-form';
import { ExpensesStore } from './expenses-store';

@Component({
  selector: 'app-expenses-page',
  imports: [UI_KIT, ExpenseForm],
  providers: [ExpensesStore],
  templateUrl: './expenses-page.html',
  styleUrl: './expenses-page.css',
  host: { class: 'om-page om-page--fill' },
})
export class ExpensesPage implements ConfirmsLeave {
  protected readonly store = inject(ExpensesStore);

  readonly confirmLeave = injectLeaveQuestion(() => this.store.isUnsaved());

  constructor() {
    void this.store.open();
    onPageReopened(() => void this.returnToList());
  }

  protected async returnToList(): Promise<void> {
    if (await this.confirmLeave()) {
      this.store.closeForm();
    }
  }
}
