import { computed, inject, Injectable, signal } from '@angular/core';
import { DEFAULT_POS_SETTINGS } from '#common/sales/pos-settings';
import type { PosAction } from '#common/sales/pos-shortcuts';
import { type ActionCode, ADMIN_ROLE_CODE } from '#common/staff/access-codes';
import { AccessService } from '#screens/shared/access/access-service';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { PosSalesClient } from '../../clients/pos-sales-client';
import type { WorkspaceMode } from '../../clients/sales-queue-events';

const MODE_OF_ROLE: Partial<Record<string, WorkspaceMode>> = {
  CASHIER: 'PAYMENT',
  BILLING: 'BILLING',
  ADMIN: 'GENERAL',
  CASHIER_BILLING: 'GENERAL',
};

/** The Billing role never handles money, whatever its permissions say. */
const CASH_ACTIONS: ActionCode[] = ['POS_PAYMENT', 'POS_CASH_MOVEMENT', 'POS_SHIFT_OPEN', 'POS_SHIFT_CLOSE'];

/** Who stands at this counter, which kind of counter that makes it, and how it is set up. */
@Injectable()
export class Counter {
  private readonly access = inject(AccessService);
  private readonly session = inject(EmployeeSessionStore).session;
  private readonly sales = inject(PosSalesClient);
  private readonly roleCode = computed(() => this.access.activeRole()?.code);

  readonly posSettings = signal(DEFAULT_POS_SETTINGS);
  readonly completedBillCount = signal(0);
  readonly workspaceMode = computed(() => MODE_OF_ROLE[this.roleCode()?.toUpperCase() ?? ''] ?? this.modeByRights());
  /** The cashier counter shows a submitted bill in place of the open bills. */
  readonly isCashierCounter = computed(() => this.workspaceMode() === 'PAYMENT');
  readonly cashSessionRequired = computed(() => this.workspaceMode() !== 'BILLING');
  readonly currentUserName = computed(() => this.access.activeUser()?.name || 'Admin');
  readonly isAdminUser = computed(
    () => (this.roleCode() ?? this.session()?.roleCode)?.toUpperCase() === ADMIN_ROLE_CODE,
  );

  canAction(action: ActionCode): boolean {
    const isBarred = this.roleCode() === 'BILLING' && CASH_ACTIONS.includes(action);
    return !isBarred && this.access.canAction(action);
  }

  shortcutLabel(action: PosAction): string {
    return this.posSettings().shortcuts[action];
  }

  async loadPreferences(): Promise<void> {
    try {
      const [settings, count] = await Promise.all([this.sales.getSettings(), this.sales.completedBillCount()]);
      this.posSettings.set(settings);
      this.completedBillCount.set(count);
    } catch {
      // The till works with its defaults.
    }
  }

  /** It follows a change that has already succeeded, so it never fails. */
  async reloadCompletedBillCount(): Promise<void> {
    this.completedBillCount.set(await this.sales.completedBillCount().catch(() => this.completedBillCount()));
  }

  private modeByRights(): WorkspaceMode {
    const mayBill = this.access.canAction('POS_NEW_BILL');
    if (mayBill === this.access.canAction('POS_PAYMENT')) {
      return 'GENERAL';
    }
    return mayBill ? 'BILLING' : 'PAYMENT';
  }
}
