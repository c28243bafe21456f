import { computed, inject, Injectable, type Signal } from '@angular/core';
import { AccessService } from '#screens/shared/access/access-service';

@Injectable({ providedIn: 'root' })
export class EmployeePermissions {
  private readonly access = inject(AccessService);

  readonly canManageEmployees = this.writes('feature.employees.manage');
  readonly canAssignRole = this.writes('feature.employees.role');
  readonly canManageAttendance = this.writes('feature.employees.attendance.manage');
  readonly canManageLeave = this.writes('feature.employees.leave.manage');
  readonly canPaySalary = this.writes('feature.employees.salary.pay');
  readonly canManageFinance = this.writes('feature.employees.finance.manage');

  canView(feature: string): boolean {
    return this.access.canFeature(feature, 'EMPLOYEES');
  }

  private writes(feature: string): Signal<boolean> {
    return computed(() => this.access.canFeature(feature, 'EMPLOYEES', true));
  }
}
