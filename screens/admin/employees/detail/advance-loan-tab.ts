import { Component, inject } from '@angular/core';
import { DatePicker } from '#screens/shared/ui/date-picker';
import { UI_KIT } from '#screens/shared/ui-kit';
import { EmployeePermissions } from '../employee-permissions';
import { EmployeeDetailStore } from './employee-detail-store';
import { AdvanceLoanStore } from './advance-loan-store';

@Component({
  selector: 'app-advance-loan-tab',
  imports: [UI_KIT, DatePicker],
  templateUrl: './advance-loan-tab.html',
  styleUrl: './entry-row.css',
  host: { class: 'om-stack' },
})
export class AdvanceLoanTab {
  protected readonly store = inject(AdvanceLoanStore);
  protected readonly detail = inject(EmployeeDetailStore);
  protected readonly permissions = inject(EmployeePermissions);
}
