import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { INCORRECT_PIN } from '#common/staff/pin';
import type { ShopUserLoginInput } from '#common/staff/shop-user';
import { AccessService } from '#screens/shared/access/access-service';
import { okData, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { type EmployeeSession, EmployeeSessionStore } from '#screens/shared/session/employee-session-store';

export const NO_DESKTOP_LOGIN = 'Desktop login is unavailable.';

const COUNTER_ROLE_CODES = ['BILLING', 'CASHIER', 'CASHIER_BILLING'];

/** The steps that the PIN login and the first-run setup share. */
@Injectable({ providedIn: 'root' })
export class SignInService {
  private readonly sessions = inject(EmployeeSessionStore);
  private readonly access = inject(AccessService);
  private readonly router = inject(Router);

  /** This window has just created the shop's first administrator, so no other computer keeps the shop's data. */
  isNewShop = false;

  /** Answers the role code that the sign-in gave, if any. A refusal is raised. */
  async checkShopUser(input: ShopUserLoginInput): Promise<string | undefined> {
    const answer = await requireGroup('activation', NO_DESKTOP_LOGIN).erpLogin(input);
    return okData(answer, INCORRECT_PIN).roleCode;
  }

  /** The core has just made this person the active user, so the rights are read again. */
  async startSession({ employeeId, name, roleCode }: Omit<EmployeeSession, 'at'>): Promise<void> {
    this.sessions.set({ employeeId, name, roleCode, at: Date.now() });
    await this.access.load(true);
  }

  /** Opens the first screen of a role. */
  async navigateAfterLogin(roleCode: string): Promise<void> {
    if (!(await requireGroup('activation', NO_DESKTOP_LOGIN).getInstallationMode())) {
      await this.router.navigateByUrl('/installation-mode');
      return;
    }
    const worksAtCounter = COUNTER_ROLE_CODES.includes(roleCode.toUpperCase());
    await this.router.navigateByUrl(worksAtCounter ? '/pos' : this.access.firstAllowedRoute('/dashboard'));
  }
}
