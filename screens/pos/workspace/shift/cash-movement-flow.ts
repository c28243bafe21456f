import { computed, inject, Injectable, signal } from '@angular/core';
import type { Master } from '#common/catalogue/master';
import { finiteNumber, optionalText } from '#common/plain-values';
import { messageOf } from '#common/failure-text';
import { type CashDirection, type CashMovementRequest, MOVEMENT_IS_SAVED } from '#common/sales/cash-session';
import { MasterClient } from '#screens/shared/clients/master-client';
import { formatMoney } from '#screens/shared/format/numbers';
import { Busy } from '#screens/shared/state/busy';
import { CashSessionService } from '../../clients/cash-session-service';
import { Counter } from '../frame/counter';
import { InputQueue } from '../frame/input-queue';
import { PosMessages } from '../frame/pos-messages';
import { TillFocus } from '../frame/till-focus';
import { ShiftFlow } from './shift-flow';

const REASON_FIELD = 'pos-movement-reason';
const AMOUNT_FIELD = 'pos-movement-amount';
const UNSETTLED = 'This movement is not known to be saved. Confirm it as it stands, and it is booked once.';

/** Cash that goes into or out of the drawer for another reason than a sale. */
@Injectable()
export class CashMovementFlow {
  private readonly shift = inject(CashSessionService);
  private readonly shiftFlow = inject(ShiftFlow);
  private readonly masters = inject(MasterClient);
  private readonly counter = inject(Counter);
  private readonly queue = inject(InputQueue);
  private readonly messages = inject(PosMessages);
  private readonly focus = inject(TillFocus);
  private readonly saving = new Busy();
  private newMovementId = '';
  private readonly chosenReason = signal<Pick<Master, 'id' | 'name'> | undefined>(undefined);

  readonly step = signal<'ENTRY' | 'CONFIRMATION' | null>(null);
  readonly cashMovementDirection = signal<CashDirection>('OUT');
  readonly cashMovementReasons = signal<Pick<Master, 'id' | 'name'>[]>([]);
  readonly cashMovementReason = signal('');
  /** The chosen reason counts for as long as its name stands in the text field. */
  readonly cashMovementReasonId = computed(() => {
    const chosen = this.chosenReason();
    return chosen?.name === this.cashMovementReason() ? chosen.id : null;
  });
  readonly cashMovementAmount = signal('');
  readonly cashMovementNote = signal('');
  readonly amount = computed(() => finiteNumber(this.cashMovementAmount()));
  readonly directionLabel = computed(() => (this.cashMovementDirection() === 'IN' ? 'Cash In' : 'Cash Out'));
  readonly cashBusy = this.saving.active;

  async openCashMovement(): Promise<void> {
    if (!this.shift.isOpen()) {
      this.shiftFlow.prepareShiftDialog('OPEN');
      return;
    }
    const unsettled = this.shift.unsettledMovement;
    this.fill(unsettled);
    if (unsettled) {
      this.messages.warn(UNSETTLED, { persistent: true });
    }
    this.step.set('ENTRY');
    this.focus.moveTo(REASON_FIELD);
    const search = this.masters.search({ masterType: 'EXPENSE_TYPE', includeInactive: false, limit: 200 });
    this.cashMovementReasons.set(await search.catch(() => []));
  }

  chooseCashReason(masterId: string): void {
    const master = this.cashMovementReasons().find(({ id }) => id === masterId);
    this.chosenReason.set(master);
    this.cashMovementReason.set(master?.name ?? '');
  }

  requestCashMovementSave(): void {
    if (!this.cashMovementReason().trim()) {
      this.messages.warn('Select or enter a reason.');
      this.focus.moveTo(REASON_FIELD);
    } else if (this.amount() <= 0) {
      this.messages.warn('Enter a valid cash amount.');
      this.focus.moveTo(AMOUNT_FIELD);
    } else {
      this.step.set('CONFIRMATION');
      this.focus.moveTo('pos-movement-confirm');
    }
  }

  async confirmCashMovement(): Promise<void> {
    const request = {
      newId: this.newMovementId,
      direction: this.cashMovementDirection(),
      reasonMasterId: this.cashMovementReasonId(),
      reasonName: this.cashMovementReason().trim(),
      amount: this.amount(),
      notes: optionalText(this.cashMovementNote()),
      userId: this.counter.currentUserName(),
    };
    try {
      this.shift.unsettledMovement = request;
      await this.queue.lineUp(async () => {
        if (await this.saving.run(() => this.shift.movement(request))) {
          this.shift.unsettledMovement = null;
          this.cancelCashMovement();
          this.messages.inform(`${this.directionLabel()} ${formatMoney(request.amount)} saved.`);
        }
      });
    } catch (failure) {
      if (messageOf(failure).includes(MOVEMENT_IS_SAVED)) {
        this.shift.unsettledMovement = null;
      }
      this.messages.fail(failure, 'Cash movement could not be saved.');
      await this.shiftFlow.recheckShift();
      if (!this.shift.isOpen()) {
        // It was refused, and the next shift's cashier knows nothing of it.
        this.shift.unsettledMovement = null;
      }
    }
  }

  backToEntry(): void {
    if (!this.cashBusy()) {
      this.step.set('ENTRY');
      this.focus.moveTo(AMOUNT_FIELD);
    }
  }

  cancelCashMovement(): void {
    this.step.set(null);
    this.focus.focusScan();
  }

  private fill(movement: CashMovementRequest | null): void {
    const { reasonMasterId: id, reasonName: name = '' } = movement ?? {};
    this.newMovementId = movement?.newId ?? crypto.randomUUID();
    this.cashMovementDirection.set(movement?.direction ?? 'OUT');
    this.chosenReason.set(id ? { id, name } : undefined);
    this.cashMovementReason.set(name);
    this.cashMovementAmount.set(String(movement?.amount ?? ''));
    this.cashMovementNote.set(movement?.notes ?? '');
  }
}
