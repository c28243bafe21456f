import { computed, signal } from '@angular/core';
import { isPin, PIN_LENGTH } from '#common/staff/pin';

/** The two PIN fields of the employee form. Left empty, they keep a stored PIN. */
export class PinChange {
  readonly pin = signal('');
  readonly confirmPin = signal('');

  private readonly keepsStoredPin = computed(() => this.hasPin && !this.pin() && !this.confirmPin());

  readonly confirmed = computed(() => isPin(this.pin()) && this.confirmPin() === this.pin());
  readonly valid = computed(() => this.keepsStoredPin() || this.confirmed());
  readonly pinMissing = computed(() => !this.valid() && !this.pin());
  readonly placeholder = computed(() => (this.hasPin ? 'Leave blank to keep current PIN' : '4 digit PIN'));
  readonly hint = computed(() =>
    this.keepsStoredPin() ? 'Leave both PIN fields blank to keep the existing PIN.' : 'Exactly 4 digits.',
  );

  /** A confirmation that is still the beginning of the PIN is not wrong yet. */
  readonly confirmError = computed(() => {
    const [pin, confirmation] = [this.pin(), this.confirmPin()];
    if (!pin.startsWith(confirmation) || (confirmation.length === PIN_LENGTH && confirmation !== pin)) {
      return 'PIN does not match.';
    }
    return !this.hasPin && pin && !confirmation ? 'Confirm PIN is required.' : '';
  });

  constructor(private readonly hasPin: boolean) {}

  clear(): void {
    this.pin.set('');
    this.confirmPin.set('');
  }
}
