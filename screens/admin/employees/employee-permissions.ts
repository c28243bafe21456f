/*
 * Answers what the signed-in person may see and change about employees, by asking AccessService
 * about single features. The write permissions are signals, so templates and computed values
 * follow when the access changes. Beyond hiding controls, `lockedFields` lets a save put the
 * stored values back over fields that the person may not change.
 */
import { computed, inject, Injectable, type Signal } from '@angular/core';
import type { Employee, EmployeeInput } from '#common/staff/employee';
import { AccessService } from '#screens/shared/access/access-service';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';

@Injectable({ providedIn: 'root' })
export class EmployeePermissions {
  private readonly access = inject(AccessService);
  private readonly sessions = inject(EmployeeSessionStore);

  readonly canManageEmployees = this.writes('feature.employees.manage');
  readonly canAssignRole = this.writes('feature.employees.role');
  readonly canManageAttendance = this.writes('feature.employees.attendance.manage');
  readonly canManageLeave = this.writes('feature.employees.leave.manage');
  readonly canPaySalary = this.writes('feature.employees.salary.pay');
  readonly canManageFinance = this.writes('feature.employees.finance.manage');
  readonly canSeePay = computed(() => this.canView('feature.employees.salary.view'));
  /**
   * Both are needed: whoever cannot see the pay would otherwise be changing amounts unseen.
   */
  readonly canChangePay = computed(() => this.canSeePay() && this.canPaySalary());

  /** Whoever sets a person's PIN can sign in with that person's role. */
  canChangeLogin(employeeId: string): boolean {
    // Without the right to assign roles, people can still change their own login.
    return this.canAssignRole() || this.sessions.session()?.employeeId === employeeId;
  }

  canView(feature: string): boolean {
    return this.access.canFeature(feature, 'EMPLOYEES');
  }

  /** The fields that the signed-in person may not change, as a save must carry them. */
  lockedFields(stored: Employee): Partial<EmployeeInput> {
    const { roleId, erpLoginEnabled, salaryMethod, monthlySalary, dailyRate, hourlyRate, overtimeRate } = stored;
    // Spreading `false` adds nothing, so a permitted field stays out and the input's value holds.
    // Someone who may do none of this but edits their own record gets `roleId` and the pay fields
    // back, yet keeps the login fields.
    return {
      ...(!this.canAssignRole() && { roleId }),
      ...(!this.canChangeLogin(stored.id) && { erpLoginEnabled, pin: undefined }),
      ...(!this.canChangePay() && { salaryMethod, monthlySalary, dailyRate, hourlyRate, overtimeRate }),
    };
  }

  private writes(feature: string): Signal<boolean> {
    // The third argument asks for the right to write, which `canView` leaves out.
    return computed(() => this.access.canFeature(feature, 'EMPLOYEES', true));
  }
}
