import { Component, inject, output } from '@angular/core';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ExpensesStore } from './expenses-store';

@Component({
  selector: 'app-expense-form',
  imports: [UI_KIT, DatePicker],
  templateUrl: './expense-form.html',
  styles: ':host { max-width: 840px; }',
  host: { class: 'om-stack' },
})
export class ExpenseForm {
  readonly back = output();

  protected readonly store = inject(ExpensesStore);
  protected readonly paymentModes = ['CASH', 'UPI', 'CARD', 'BANK', 'OTHER'];
}
