/*
 * Holds the state of the PIN login: who may sign in, the person chosen, the digits typed and the
 * message shown. A read fills people and loginSource together, and loginSource later decides who
 * checks the PIN. Choosing a person clears what was typed; after that the digits go either to a
 * new PIN or to the existing one, and confirm then saves or signs in. Meanwhile a timer keeps
 * looking for the online list and puts it in place when it is found.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ADMIN_ROLE_CODE } from '#common/staff/access-codes';
import type { LoginCandidate } from '#common/staff/employee';
import { INCORRECT_PIN, isPin } from '#common/staff/pin';
import { desktopBridge, requireGroup } from '#screens/shared/clients/desktop-bridge';
import { failureText } from '#screens/shared/format/failure-text';
import {
  findLoginList,
  type LoginList,
  type LoginSource,
  onlineList,
  withoutLongWait,
} from '#screens/shared/session/login-list';
import { Busy } from '#screens/shared/state/busy';
import { Timer } from '#screens/shared/state/timer';
import { NewPinEntry } from './new-pin-entry';
import { NO_DESKTOP_LOGIN, SignInService } from './sign-in-service';

const NO_LOCAL_LOGIN = 'Local login is unavailable.';
const LOOK_AGAIN_MS = 5000;
const PIN_CREATED = 'PIN created successfully. Enter your PIN to continue.';

@Injectable()
export class PinLoginStore {
  private readonly router = inject(Router);
  private readonly signIn = inject(SignInService);
  private readonly attempt = new Busy();
  private readonly pin = signal('');
  private readonly reading = new Busy();
  private readonly nextLook = new Timer();

  readonly people = signal<readonly LoginCandidate[]>([]);
  readonly loginSource = signal<LoginSource>('LOCAL');
  readonly selected = signal<LoginCandidate | null>(null);
  readonly listState = signal<'LOADING' | 'LOADED' | 'FAILED'>('LOADING');
  readonly recoveryRequired = signal(false);
  readonly message = signal('');
  readonly newPin = new NewPinEntry(this.message);
  readonly busy = this.attempt.active;

  /**
   * Compares the text itself, so any other notice set in message counts as not a success.
   */
  readonly messageIsSuccess = computed(() => this.message() === PIN_CREATED);
  readonly isAdministrator = computed(() => this.selected()?.roleCode === ADMIN_ROLE_CODE);
  /**
   * A required reset leads to setup even when a PIN exists. Without a PIN only an administrator
   * may set one here; others get the notice from choose, and digit ignores their keys.
   */
  readonly needsPinSetup = computed(() => {
    const person = this.selected();
    return person !== null && (person.pinResetRequired || (this.isAdministrator() && !person.hasPin));
  });
  readonly typed = computed(() => (this.needsPinSetup() ? this.newPin.typed() : this.pin().length));
  readonly canConfirm = computed(
    () => !this.busy() && (this.needsPinSetup() ? this.newPin.confirmed() : isPin(this.pin())),
  );

  constructor() {
    // Runs once. Each look arms the next at its end, so the pause counts from the end of a look
    // and two looks never overlap.
    this.nextLook.after(LOOK_AGAIN_MS, () => this.lookForOnlineList());
  }

  async load(): Promise<void> {
    this.listState.set('LOADING');
    this.message.set('');
    await this.readList();
  }

  choose(person: LoginCandidate): void {
    this.show(person);
    if (!person.hasPin && !this.isAdministrator()) {
      this.message.set('PIN is not configured. Edit this employee and set a login PIN.');
    }
  }

  back(): void {
    // The selection goes first, because readList holds back its failure message while someone is
    // chosen.
    this.show(null);
    void this.readList();
  }

  digit(digit: string): void {
    if (this.busy()) {
      return;
    }
    if (this.needsPinSetup()) {
      this.newPin.setupDigit(digit);
    } else if (this.selected()?.hasPin && !isPin(this.pin())) {
      this.pin.update((pin) => pin + digit);
      // Called after each digit, but confirm does nothing until isPin accepts the PIN, so the
      // digit that completes it also submits it. Digits after that are dropped by the check above.
      void this.confirm();
    }
  }

  erase(): void {
    if (!this.needsPinSetup()) {
      this.pin.update((pin) => pin.slice(0, -1));
      this.message.set('');
    } else if (!this.busy()) {
      this.newPin.setupErase();
    }
  }

  /** Signs in, or saves the new PIN. It stays with the person chosen now, whoever is picked while it runs. */
  async confirm(): Promise<void> {
    const person = this.selected();
    // Stopping here before the message is cleared keeps an earlier refusal in view while the next
    // PIN is still incomplete.
    if (person && this.canConfirm()) {
      this.message.set('');
      await this.attempt.run(() => (this.needsPinSetup() ? this.saveSetupPin(person) : this.submit(person)));
    }
  }

  /** Who may sign in, and where their PIN is checked, changes with the connection. What is shown stays meanwhile. */
  private async readList(): Promise<void> {
    await this.reading.run(async () => {
      try {
        await this.loadPeople();
        this.listState.set('LOADED');
      } catch (failure) {
        this.people.set([]);
        this.listState.set('FAILED');
        // While a person is chosen, the message belongs to their attempt. After a wrong PIN,
        // submit reads the list again, and a failed read must not replace the refusal.
        if (!this.selected()) {
          this.message.set(failureText(failure, 'Unable to load login users.'));
        }
      }
    });
  }

  private async lookForOnlineList(): Promise<void> {
    const bridge = desktopBridge();
    // A list that is ERP_ONLINE and LOADED needs no look. LOCAL and LOADED does, and so does
    // ERP_ONLINE after a failed read.
    const isWanted = this.loginSource() !== 'ERP_ONLINE' || this.listState() === 'FAILED';
    // A failed look counts as nothing found, so what is shown stays and the timer is armed again.
    const list = bridge && isWanted ? await onlineList(bridge).catch(() => null) : null;
    if (list) {
      this.offer(list);
      if (this.listState() === 'FAILED') {
        this.listState.set('LOADED');
        this.message.set('');
      }
    }
    this.nextLook.after(LOOK_AGAIN_MS, () => this.lookForOnlineList());
  }

  private async loadPeople(): Promise<void> {
    const bridge = desktopBridge();
    if (!bridge) {
      throw new Error(NO_DESKTOP_LOGIN);
    }
    // The search starts once and its promise is used twice: what withoutLongWait answers is shown
    // first, then the result of the search replaces it. If either await fails, readList empties
    // the list.
    const finding = findLoginList(bridge);
    this.offer(await withoutLongWait(bridge, finding));
    this.offer(await finding);
    if (this.people().length > 0) {
      return;
    }
    // Reached only when nobody can be listed. Either the setup still has to run, or
    // recoveryRequired takes over whether the shop was initialized.
    const state = await bridge.employee.loginState();
    if (state.setupRequired) {
      await this.router.navigateByUrl('/setup');
    } else {
      this.recoveryRequired.set(state.initialized);
    }
  }

  /**
   * Both change in one step, so that a PIN is not sent to the source of an earlier list.
   */
  private offer({ people, loginSource }: LoginList): void {
    this.people.set(people);
    this.loginSource.set(loginSource);
  }

  /**
   * Clears both PIN entries and the message, so nothing typed for one person carries over to the
   * next. A message for the new person has to be set after this call.
   */
  private show(person: LoginCandidate | null): void {
    this.selected.set(person);
    this.pin.set('');
    this.newPin.clear();
    this.message.set('');
  }

  private async submit(person: LoginCandidate): Promise<void> {
    try {
      // The role code from the check wins; the one in the list serves only when the check gives
      // none.
      const roleCode = (await this.checkPin(person, this.pin())) ?? person.roleCode;
      // Must finish before the navigation, which picks its route from the access rights that
      // startSession loads.
      await this.signIn.startSession({ employeeId: person.id, name: person.name, roleCode });
      await this.signIn.navigateAfterLogin(roleCode);
    } catch (failure) {
      this.pin.set('');
      this.message.set(failureText(failure, 'Unable to login.'));
      // The source may have changed since the list was read. This is not awaited, so the attempt
      // ends without waiting for it.
      void this.readList();
    }
  }

  private async checkPin({ id }: LoginCandidate, pin: string): Promise<string | undefined> {
    const source = this.loginSource();
    // A LOCAL list is checked by the desktop's employee group. Both other sources go through
    // checkShopUser, with offline true for ERP_OFFLINE and false for ERP_ONLINE.
    if (source !== 'LOCAL') {
      return this.signIn.checkShopUser({ userId: id, pin, offline: source === 'ERP_OFFLINE' });
    }
    const answer = await requireGroup('employee', NO_LOCAL_LOGIN).verifyPin({ employeeId: id, pin });
    if (!answer.ok) {
      throw new Error(answer.message || INCORRECT_PIN);
    }
    return answer.roleCode;
  }

  private async saveSetupPin({ id }: LoginCandidate): Promise<void> {
    // Taken before the first await, because choosing someone meanwhile clears the entry.
    const pin = this.newPin.setupPin();
    try {
      const employees = requireGroup('employee', NO_LOCAL_LOGIN);
      const record = await employees.get(id);
      if (!record) {
        throw new Error('Employee record was not found.');
      }
      // A save clears every field that it is not sent.
      await employees.save({ ...record, pin });
      // The PIN was saved through the local employee group, so the source becomes LOCAL and the
      // next sign-in is checked there.
      this.offer({ people: await employees.loginCandidates(), loginSource: 'LOCAL' });
      // Swaps the chosen person for the fresh copy from the list, whose flags decide whether setup
      // is still needed. The notice follows because show clears the message.
      this.show(this.people().find((person) => person.id === id) ?? this.selected());
      this.message.set(PIN_CREATED);
    } catch (failure) {
      this.message.set(failureText(failure, 'Unable to create PIN.'));
    }
  }
}
