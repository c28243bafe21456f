import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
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
export class ExpensesPage {
  protected readonly store = inject(ExpensesStore);

  constructor() {
    void this.store.open();
  }
}
