import { inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';
import { AccessService } from '#screens/shared/access/access-service';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { CashSessionService } from '../../clients/cash-session-service';
import { OpenBills } from '../bills/open-bills';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { Counter } from '../frame/counter';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';

/** Leaving the till, and clearing its open bills: the two faces of one dialog. */
@Injectable()
export class LeaveFlow {
  private readonly router = inject(Router);
  private readonly access = inject(AccessService);
  private readonly session = inject(EmployeeSessionStore);
  private readonly store = inject(PosWorkspaceStore);
  private readonly shift = inject(CashSessionService);
  private readonly bills = inject(OpenBills);
  private readonly counter = inject(Counter);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);

  readonly face = signal<'LEAVE' | 'CLEAR_BILLS' | null>(null);

  requestExit(): void {
    const hasOpenShift = this.counter.cashSessionRequired() && this.shift.isOpen();
    if (hasOpenShift || this.bills.unfinishedBillCount() > 0) {
      this.show('LEAVE');
    } else {
      this.exitPos();
    }
  }

  continuePos(): void {
    this.face.set(null);
    this.focus.focusScan();
  }

  pauseShift(): void {
    this.face.set(null);
    this.exitPos();
  }

  requestDiscardExit(): void {
    this.show('CLEAR_BILLS');
  }

  cancelDiscardExit(): void {
    this.show('LEAVE');
  }

  discardAndExit(): void {
    this.bills.discardAll();
    this.messages.inform('Open bills cleared.');
    this.continuePos();
  }

  exitPos(): void {
    this.store.saveWorkspace();
    if (this.counter.isAdminUser()) {
      void this.router.navigateByUrl('/dashboard');
    } else {
      this.exitToPin();
    }
  }

  private exitToPin(): void {
    this.session.clear();
    this.access.logout();
    void this.router.navigateByUrl('/login');
  }

  private show(face: 'LEAVE' | 'CLEAR_BILLS'): void {
    this.face.set(face);
    this.focus.moveTo('pos-stay');
  }
}
