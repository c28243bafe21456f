/*
 * Finds out whether the shop already has users, and takes the first person through sign-in or
 * creation to the choice of installation mode. load() sets loginState; signInUser() and
 * createAdministrator() then each hand enterAs() a way to identify the person. enterAs() runs one
 * action at a time, turns whatever is thrown into feedback, and starts the session before it
 * navigates.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { INVALID_PIN_MESSAGE, isPin, PIN_LENGTH } from '#common/staff/pin';
import type { ShopUser } from '#common/staff/shop-user';
import { okData, requireGroup } from '#screens/shared/clients/desktop-bridge';
import type { EmployeeSession } from '#screens/shared/session/employee-session-store';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { SignInService } from './sign-in-service';

const NO_DESKTOP = 'Desktop activation API is unavailable.';
const SETUP_FAILED = 'Setup could not be completed.';
const SHORTEST_NAME = 2;

/** Signs in the first shop user of this computer, or creates the shop's first administrator. */
@Injectable()
export class FirstRunSetupStore {
  private readonly router = inject(Router);
  private readonly signIn = inject(SignInService);
  private readonly action = new Busy();

  readonly loginState = signal<'LOADING' | 'API_ERROR' | 'USERS_FOUND' | 'NO_USERS_FOUND'>('LOADING');
  readonly loginUsers = signal<readonly ShopUser[]>([]);
  readonly selectedUser = signal<ShopUser | null>(null);
  readonly pin = signal('');
  readonly confirmPin = signal('');
  readonly adminName = signal('');
  readonly feedback = new Feedback();
  readonly busy = this.action.active;
  /**
   * Looks at the length only; signInUser() checks the PIN itself with isPin.
   */
  readonly canSignIn = computed(() => this.selectedUser() !== null && this.pin().length === PIN_LENGTH);

  async load(): Promise<void> {
    this.loginState.set('LOADING');
    // Drops the earlier selection, PIN and message, so a repeated load starts afresh.
    this.choose(null);
    try {
      const users = await fetchShopUsers();
      this.loginUsers.set(users);
      this.loginState.set(users.length > 0 ? 'USERS_FOUND' : 'NO_USERS_FOUND');
      console.info('[SETUP] Decision:', users.length > 0 ? 'SELECT_EXISTING_USERS' : 'CREATE_ADMIN');
    } catch (failure) {
      // Kept apart from NO_USERS_FOUND, so a failed request is not taken for a shop without users.
      this.loginState.set('API_ERROR');
      this.feedback.fail(failure, SETUP_FAILED);
    }
  }

  choose(user: ShopUser | null): void {
    this.selectedUser.set(user);
    // Digits typed for one user must not be sent for the next.
    this.pin.set('');
    this.feedback.clear();
  }

  signInUser(): Promise<void> {
    return this.enterAs(async () => {
      const user = this.selectedUser();
      if (!user || !isPin(this.pin())) {
        // Errors thrown in here do not leave the store; enterAs() shows them as feedback.
        throw new Error('Select a user and enter a 4-digit PIN.');
      }
      const roleCode = await this.signIn.checkShopUser({ userId: user.id, pin: this.pin() });
      // The role from the PIN check goes before the one in the list, which is used only when the
      // check names none.
      return { employeeId: user.id, name: user.name, roleCode: roleCode ?? user.roleCode };
    });
  }

  createAdministrator(): Promise<void> {
    return this.enterAs(async () => {
      const name = this.adminName().trim();
      // Counted after trimming: ' A ' has one character and is refused, while 'Al' passes.
      if (name.length < SHORTEST_NAME) {
        throw new Error('Enter administrator name.');
      }
      if (!isPin(this.pin())) {
        throw new Error(INVALID_PIN_MESSAGE);
      }
      if (this.confirmPin() !== this.pin()) {
        throw new Error('PIN and Confirm PIN do not match.');
      }
      const person = await requireGroup('employee', NO_DESKTOP).createBootstrapAdmin({ name, pin: this.pin() });
      // Set only once the administrator exists, and before the move to the installation mode,
      // where it spares a new shop the question about a second keeper of the data.
      this.signIn.isNewShop = true;
      return person;
    });
  }

  private async enterAs(identify: () => Promise<Omit<EmployeeSession, 'at'>>): Promise<void> {
    await this.action.run(() =>
      this.feedback.attempt(SETUP_FAILED, async () => {
        const person = await identify();
        // Reached only when the person was identified, so a refused attempt leaves the typed PINs
        // in place.
        this.pin.set('');
        this.confirmPin.set('');
        await this.signIn.startSession(person);
        await this.router.navigateByUrl('/installation-mode');
      }),
    );
  }
}

async function fetchShopUsers(): Promise<ShopUser[]> {
  const users = okData(await requireGroup('activation', NO_DESKTOP).erpLoginUsers(), 'Unable to load ERP users.');
  // Makes load() end in API_ERROR when the answer is not a list, before its length is used to
  // choose a state.
  if (!Array.isArray(users)) {
    throw new Error('Invalid ERP users response.');
  }
  return users;
}
