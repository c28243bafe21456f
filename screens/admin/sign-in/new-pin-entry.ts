import { computed, signal, type WritableSignal } from '@angular/core';
import { isPin, PIN_LENGTH } from '#common/staff/pin';
import { Timer } from '#screens/shared/state/timer';

/** Long enough to see the fourth dot fill before a wrong confirmation is taken away. */
const MISMATCH_SHOWN_MS = 180;

/** A new PIN, typed twice. */
export class NewPinEntry {
  private readonly timer = new Timer();
  private readonly setupConfirmPin = signal('');

  readonly setupPin = signal('');
  readonly setupStage = computed(() => (isPin(this.setupPin()) ? 'CONFIRM' : 'PIN'));
  readonly typed = computed(() => (this.setupStage() === 'PIN' ? this.setupPin() : this.setupConfirmPin()).length);
  readonly confirmed = computed(() => isPin(this.setupPin()) && this.setupConfirmPin() === this.setupPin());

  constructor(private readonly message: WritableSignal<string>) {}

  setupDigit(digit: string): void {
    if (this.typed() === PIN_LENGTH) {
      return;
    }
    const entry = this.setupStage() === 'PIN' ? this.setupPin : this.setupConfirmPin;
    entry.update((pin) => pin + digit);
    this.message.set('');
    if (this.typed() === PIN_LENGTH && !this.confirmed()) {
      this.message.set('PINs do not match. Enter the confirmation PIN again.');
      this.timer.after(MISMATCH_SHOWN_MS, () => this.setupConfirmPin.set(''));
    }
  }

  /** On an empty confirmation it goes back into the first entry. */
  setupErase(): void {
    const entry = this.setupConfirmPin() ? this.setupConfirmPin : this.setupPin;
    entry.update((pin) => pin.slice(0, -1));
    this.message.set('');
  }

  clear(): void {
    this.setupPin.set('');
    this.setupConfirmPin.set('');
  }
}
