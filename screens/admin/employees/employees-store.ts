import { computed, inject, Injectable, signal } from '@angular/core';
import type { Employee } from '#common/staff/employee';
import { isSessionAccessId } from '#common/staff/shop-user';
import { AccessService } from '#screens/shared/access/access-service';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { OperationFeedback } from '../parts/operation-feedback';
import { EmployeeDetailStore } from './detail/employee-detail-store';
import { employeeApi } from './employee-api';
import { EmployeeDraft } from './employee-draft';

type View = 'LIST' | 'FORM' | 'DETAIL' | 'ATTENDANCE_ENTRY';

/** The list of employees, the form, and which of the screen's views is shown. */
@Injectable()
export class EmployeesStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private readonly detail = inject(EmployeeDetailStore);
  /** Undefined until the list has been answered, so that a failed load does not pass for a shop without staff. */
  private readonly employees = signal<Employee[] | undefined>(undefined);

  readonly feedback = inject(OperationFeedback);
  readonly saving = new Busy();
  readonly view = signal<View>('LIST');
  readonly draft = signal(new EmployeeDraft());
  readonly search = signal('');
  readonly loaded = computed(() => this.employees() !== undefined);

  /** The role of a shop user's login vanishes with that login, so no employee may be given it. */
  readonly roles = computed(() => this.access.store()?.roles.filter(({ id }) => !isSessionAccessId(id)) ?? []);

  readonly matches = computed(() => {
    const query = this.search().trim().toLowerCase();
    return (this.employees() ?? []).filter((employee) => {
      const { employeeCode, name, mobile, designation, employmentType } = employee;
      const texts = [employeeCode, name, mobile, this.roleName(employee), designation, employmentType];
      return texts.some((text) => text.toLowerCase().includes(query));
    });
  });

  async load(): Promise<void> {
    await this.feedback.perform(async () => {
      await this.access.load(true);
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

  open(employee: Employee): void {
    this.detail.open(employee);
    this.show('DETAIL');
  }

  /** Without an employee the form opens for a new one. */
  edit(employee?: Employee): void {
    this.draft.set(new EmployeeDraft(employee));
    this.show('FORM');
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
        const saved = await employeeApi().save(draft.toInput());
        await this.reloadList();
        this.open(saved);
        this.feedback.succeed('Employee saved.');
      });
    });
  }

  async toggleActive(employee: Employee): Promise<void> {
    await this.feedback.perform(async () => {
      await employeeApi().save({ ...employee, active: !employee.active });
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

  private async delete(id: string, question: string): Promise<boolean> {
    if (!(await this.boxes.confirm(question, { danger: true }))) {
      return false;
    }
    return this.feedback.perform(async () => {
      await employeeApi().delete(id);
      await this.reloadList();
    });
  }

  private async reloadList(): Promise<void> {
    this.employees.set(await employeeApi().list());
  }
}
