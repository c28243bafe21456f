/*
 * Holds the form of a new or a saved employee and turns it into the input for a save. `formValues`
 * maps a record to form fields, both for the first filling and when a newer record is taken in.
 * `toInput` goes the other way, with hours turned into minutes and empty numbers into 0. The PIN
 * is kept apart in PinChange, because a record tells only whether there is one.
 */
import { computed } from '@angular/core';
import { localDate } from '#common/local-date';
import type { Employee, EmployeeInput } from '#common/staff/employee';
import { RecordDraft } from '../parts/record-draft';
import { PinChange } from './pin-change';

/** A number field holds null while it is empty. */
function formValues(employee: Partial<Employee>) {
  // The return type makes the inferred type of the fields admit null; the value itself is 0 when
  // the record has none.
  const number = (value = 0): number | null => value;
  return {
    name: employee.name ?? '',
    mobile: employee.mobile ?? '',
    address: employee.address ?? '',
    proofType: employee.proofType ?? '',
    proofNumber: employee.proofNumber ?? '',
    joiningDate: employee.joiningDate ?? localDate(),
    designation: employee.designation ?? '',
    roleId: employee.roleId ?? '',
    employmentType: employee.employmentType ?? 'FULL_TIME',
    salaryMethod: employee.salaryMethod ?? 'MONTHLY',
    monthlySalary: number(employee.monthlySalary),
    dailyRate: number(employee.dailyRate),
    hourlyRate: number(employee.hourlyRate),
    overtimeRate: number(employee.overtimeRate),
    expectedHours: number((employee.expectedDailyMinutes ?? 480) / 60),
    shiftStart: employee.shiftStart ?? '09:00',
    shiftEnd: employee.shiftEnd ?? '18:00',
    allowedLeavesPerMonth: number(employee.allowedLeavesPerMonth),
    erpLoginEnabled: employee.erpLoginEnabled ?? false,
    active: employee.active ?? true,
  };
}

/** An employee in the form. */
export class EmployeeDraft extends RecordDraft<ReturnType<typeof formValues>> {
  readonly id: string;
  readonly pinChange: PinChange;

  /**
   * A PIN matters only when the login is enabled and may be changed here. With `loginLocked` the
   * check is skipped, as the person could not correct the PIN anyway.
   */
  readonly complete = computed(() => {
    const { name, roleId, erpLoginEnabled } = this.fields;
    return (
      name().trim() !== '' && roleId() !== '' && (this.loginLocked || !erpLoginEnabled() || this.pinChange.valid())
    );
  });

  /** @param saved Absent for a new employee. */
  constructor(
    readonly saved?: Employee,
    readonly loginLocked = false,
  ) {
    super(formValues(saved ?? {}));
    // Chosen once for each draft, so that saving a new employee again after a lost answer meets
    // the same record.
    this.id = saved?.id ?? crypto.randomUUID();
    this.pinChange = new PinChange(saved?.hasPin ?? false);
  }

  override isChanged(): boolean {
    // The PIN is not among the fields that the base class compares, so it has to be asked for
    // separately.
    return this.pinChange.pin() !== '' || super.isChanged();
  }

  showPresent(employee: Employee): void {
    this.takeIn(formValues(employee));
  }

  setLoginEnabled(enabled: boolean): void {
    this.fields.erpLoginEnabled.set(enabled);
    // A PIN typed before the switch was changed must not go along with the next save.
    this.pinChange.clear();
  }

  /**
   * A save replaces the whole record, so what was not changed here is sent as it is stored now. Even a new employee can
   * be stored: when an earlier save succeeded and its answer was lost.
   */
  toInput(stored: Employee | null = null): EmployeeInput {
    // `expectedHours` is taken out because the record knows only minutes: 8.5 hours are sent as
    // 510.
    const { expectedHours, ...values } = this.takeValuesOver(stored ? formValues(stored) : undefined);
    // The order matters: `stored` comes first to keep what the form does not show, then the form's
    // values, then the converted ones. An empty PIN is sent as undefined.
    return {
      ...stored,
      ...values,
      id: this.id,
      monthlySalary: values.monthlySalary ?? 0,
      dailyRate: values.dailyRate ?? 0,
      hourlyRate: values.hourlyRate ?? 0,
      overtimeRate: values.overtimeRate ?? 0,
      allowedLeavesPerMonth: values.allowedLeavesPerMonth ?? 0,
      expectedDailyMinutes: (expectedHours ?? 0) * 60,
      pin: this.pinChange.pin() || undefined,
    };
  }
}
