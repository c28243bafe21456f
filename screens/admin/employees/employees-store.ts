import { computed, inject, Injectable, signal } from '@angular/core';
import type { Employee, EmployeeInput } from '#common/staff/employee';
import { openBalance } from '#common/staff/salary-recovery';
import { AccessService } from '#screens/shared/access/access-service';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { saveOverPresent } from '#screens/shared/state/record-conflict';
import { OperationFeedback } from '../parts/operation-feedback';
import { EmployeeDetailStore } from './detail/employee-detail-store';
import { employeeApi } from './employee-api';
import { EmployeeDraft } from './employee-draft';
import { EmployeePermissions } from './employee-permissions';

type View = 'LIST' | 'FORM' | 'DETAIL' | 'ATTENDANCE_ENTRY';

/** The list of employees, the form, and which of the screen's views is shown. */
@Injectable()
export class EmployeesStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly detail = inject(EmployeeDetailStore);
  private readonly permissions = inject(EmployeePermissions);
  /** Undefined until the list has been answered, so that a failed load does not pass for a shop without staff. */
  private readonly employees = signal<Employee[] | undefined>(undefined);

  readonly feedback = inject(OperationFeedback);
  readonly saving = new Busy();
  readonly view = signal<View>('LIST');
  readonly draft = signal(new EmployeeDraft());
  readonly search = signal('');
  readonly loaded = computed(() => this.employees() !== undefined);
  readonly roles = this.access.roles;

  readonly matches = computed(() => {
    const query = this.search().trim().toLowerCase();
    return (this.employees() ?? []).filter((employee) => {
      const { employeeCode, name, mobile, designation, employmentType } = employee;
      const texts = [employeeCode, name, mobile, this.roleName(employee), designation, employmentType];
      return texts.some((text) => text.toLowerCase().includes(query));
    });
  });

  constructor() {
    readOnceConnected(
      () => !this.loaded(),
      () => this.load(),
    );
  }

  async load(): Promise<void> {
    await this.feedback.perform(async () => {
      await this.access.loadRoles();
      await this.reloadList();
    });
  }

  roleName({ roleId }: Employee): string {
    return this.roles().find(({ id }) => id === roleId)?.name ?? 'No role';
  }

  show(view: View): void {
    this.feedback.clear();
    this.view.set(view);
  }

  /** Reads the list again: a save whose answer was lost may have changed it. */
  showList(): void {
    this.show('LIST');
    void this.load();
  }

  open(employee: Employee): void {
    this.detail.open(employee);
    this.show('DETAIL');
  }

  /** Without an employee the form opens for a new one. */
  edit(employee?: Employee): void {
    const draft = new EmployeeDraft(employee, !this.permissions.canChangeLogin(employee?.id ?? ''));
    this.draft.set(draft);
    this.show('FORM');
    if (employee) {
      void this.showPresent(draft);
    }
  }

  /** From the detail view, whose success banner stays. */
  editShown(employee: Employee): void {
    const success = this.feedback.success();
    this.edit(employee);
    this.feedback.success.set(success);
  }

  async save(): Promise<void> {
    const draft = this.draft();
    if (!draft.complete()) {
      return;
    }
    await this.saving.run(() => {
      this.feedback.clear();
      return this.feedback.perform(async () => {
        const saved = await this.write(draft.id, (stored) => draft.toInput(draft.saved ? present(stored) : stored));
        await this.reloadList();
        if (this.draft() === draft && this.view() === 'FORM') {
          this.open(saved);
        }
        this.feedback.succeed('Employee saved.');
      });
    });
  }

  async toggleActive(employee: Employee): Promise<void> {
    await this.feedback.perform(async () => {
      await this.write(employee.id, (stored) => ({ ...present(stored), active: !employee.active }));
      await this.reloadList();
    });
  }

  async deleteListed({ id, name }: Employee): Promise<void> {
    if (await this.delete(id, `Delete ${name} and employee history?`)) {
      this.feedback.succeed('Employee deleted.');
    }
  }

  async deleteEdited(): Promise<void> {
    if (await this.delete(this.draft().id, 'Delete this employee and employee history?')) {
      this.show('LIST');
    }
  }

  /** The list may have stood open for hours. Without an answer the form keeps what was listed. */
  private async showPresent(draft: EmployeeDraft): Promise<void> {
    const stored = await employeeApi()
      .get(draft.id)
      .catch(() => null);
    if (stored) {
      draft.showPresent(stored);
    }
  }

  /** Reads the record again, because someone else may have changed it since it was listed. */
  private write(id: string, inputOver: (stored: Employee | null) => EmployeeInput): Promise<Employee> {
    return saveOverPresent(async () => {
      const stored = await employeeApi().get(id);
      const locked = stored && this.permissions.lockedFields(stored);
      return employeeApi().save({ ...inputOver(stored), ...locked, expectedUpdatedAt: stored?.updatedAt });
    });
  }

  /** The advances and loans go with the employee, and with them what is still owed. */
  private async delete(id: string, question: string): Promise<boolean> {
    let isDeleted = false;
    await this.feedback.perform(async () => {
      const owed = openBalance((await employeeApi().finance(id)).advancesLoans);
      const message = owed > 0 ? `${question} ${formatMoney(owed)} is still owed to the shop.` : question;
      if (await this.boxes.confirm(message, { danger: true })) {
        await employeeApi().delete(id);
        isDeleted = true;
        await this.reloadList();
      }
    });
    return isDeleted;
  }

  private async reloadList(): Promise<void> {
    this.employees.set(await employeeApi().list());
  }
}

/** Saving an employee who was deleted meanwhile would bring them back. */
function present(stored: Employee | null): Employee {
  if (!stored) {
    throw new Error('This employee was deleted elsewhere.');
  }
  return stored;
}
