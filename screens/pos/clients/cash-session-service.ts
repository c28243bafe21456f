import { computed, Injectable, signal } from '@angular/core';
import * as z from 'zod/mini';
import {
  type CashCount,
  type CashMovementRequest,
  type CashSessionCloseRequest,
  type CashSessionState,
  NO_OPEN_SESSION,
} from '#common/sales/cash-session';
import { GroupClient } from '#screens/shared/clients/group-client';
import { localStore } from '#screens/shared/state/window-storage';

const MOVEMENT_KEY = 'ormida.pos.unsettled-movement';
const storedMovement = z.object({
  newId: z.string(),
  direction: z.enum(['IN', 'OUT']),
  reasonMasterId: z.nullable(z.string()),
  reasonName: z.string(),
  amount: z.number(),
  notes: z.nullable(z.string()),
});

/** The shop's cash shift as the desktop core last reported it. */
@Injectable({ providedIn: 'root' })
export class CashSessionService extends GroupClient<'pos'> {
  protected readonly group = 'pos';
  protected readonly missingMessage = 'Cash session requires Ormida Desktop.';

  private readonly state = signal(NO_OPEN_SESSION);
  private requests = 0;
  private newestAnswered = 0;

  readonly status = this.state.asReadonly();
  /** Before the first answer the state says nothing about the shop. */
  readonly isKnown = signal(false);
  readonly isOpen = computed(() => this.state().status === 'OPEN');

  /** It was sent, and no answer tells that it is saved. The till shows it again until one does, also after a reload. */
  get unsettledMovement(): CashMovementRequest | null {
    return storedMovement.safeParse(localStore.readJson(MOVEMENT_KEY)).data ?? null;
  }

  set unsettledMovement(movement: CashMovementRequest | null) {
    localStore.writeJson(MOVEMENT_KEY, movement);
  }

  async refresh(): Promise<CashSessionState> {
    return this.take(this.api.getCashSession());
  }

  /** After a sale or a refund, whose success must not be hidden by a failure to read the drawer's new figure. */
  refreshQuietly(): void {
    this.refresh().catch(() => undefined);
  }

  async open(denominations: CashCount, userId: string): Promise<CashSessionState> {
    return this.take(this.api.openCashSession({ denominations, userId }));
  }

  async movement(request: CashMovementRequest): Promise<CashSessionState> {
    return this.take(this.api.recordCashMovement(request));
  }

  async close(request: CashSessionCloseRequest): Promise<CashSessionState> {
    return this.take(this.api.closeCashSession(request));
  }

  /** An answer that comes after that to a later request is out of date. */
  private async take(answer: Promise<CashSessionState>): Promise<CashSessionState> {
    const request = ++this.requests;
    const state = await answer;
    if (request > this.newestAnswered) {
      this.newestAnswered = request;
      this.state.set(state);
      this.isKnown.set(true);
    }
    return state;
  }
}
