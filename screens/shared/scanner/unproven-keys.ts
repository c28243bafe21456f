import { KeyRun, mayBeginScan } from '#common/barcodes/key-run';
import { pressAgain } from '../ui/press-again';

export type TextField = HTMLInputElement | HTMLTextAreaElement;
type Field = TextField | HTMLSelectElement;

const TEXT_FIELDS = 'textarea, input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"])';

export function isTextField(target: EventTarget | null): target is TextField {
  return target instanceof Element && target.matches(TEXT_FIELDS);
}

export function isField(target: EventTarget | null): target is Field {
  return isTextField(target) || target instanceof HTMLSelectElement;
}

/**
 * Characters that may yet turn out to be a scan. A field takes them at once, so that typing never lags, and can be put
 * back. What a key does anywhere else cannot be taken back, so there it waits, and the keys after it wait behind it.
 */
export class UnprovenKeys {
  private readonly restorations = new Map<Field, () => void>();
  private readonly withdrawals: (() => void)[] = [];
  private readonly waiting: KeyboardEvent[] = [];

  /** Where the latest of them was pressed. */
  target: EventTarget | null = null;

  /** What follows a scan at once is no finger's, and nothing if it is not a scan too. */
  constructor(
    readonly run: KeyRun,
    private readonly isEcho: boolean,
  ) {}

  get mustWait(): boolean {
    return this.isEcho || this.waiting.length > 0;
  }

  /** Whether each has reached a field. */
  get areTyped(): boolean {
    return this.waiting.length === 0 && this.withdrawals.length === 0;
  }

  /** Behind a halt, a space may be the command that follows a typed amount, and another field has its own text. */
  goOnWith({ key, timeStamp, target }: KeyboardEvent): boolean {
    const isHalted = key !== ' ' && target === this.target && this.run.mayHaveHaltedUntil(timeStamp);
    return mayBeginScan(this.run.text) && (timeStamp <= this.run.deadline || isHalted);
  }

  add({ key, timeStamp, target }: KeyboardEvent): void {
    this.run.add(key, timeStamp);
    this.target = target;
  }

  wait(event: KeyboardEvent): void {
    this.waiting.push(event);
  }

  /** One of them is about to be typed there. */
  remember(target: EventTarget | null): void {
    if (isField(target) && !this.restorations.has(target)) {
      this.restorations.set(target, restorationOf(target));
    }
  }

  /** For a key that is held elsewhere until its turn. */
  onTakeBack(withdraw: () => void): void {
    this.withdrawals.push(withdraw);
  }

  /** They are no scan. */
  letThrough(): void {
    const keys = this.waiting.splice(0);
    if (!this.isEcho) {
      keys.forEach(pressAgain);
    }
  }

  takeBack(): void {
    [...this.withdrawals, ...this.restorations.values()].forEach((undo) => undo());
  }
}

function restorationOf(field: Field): () => void {
  const { value } = field;
  const { selectionStart = null, selectionEnd = null } = field instanceof HTMLSelectElement ? {} : field;
  return () => {
    const hasChanged = field.value !== value;
    // A half-filled time shows digits that are not in its value.
    field.value = value;
    if (hasChanged) {
      field.dispatchEvent(new Event('input', { bubbles: true }));
      field.dispatchEvent(new Event('change', { bubbles: true }));
    }
    if (field instanceof HTMLSelectElement) {
      return;
    }
    // A field for numbers does not tell what was selected in it.
    if (selectionStart === null) {
      field.select();
    } else {
      field.setSelectionRange(selectionStart, selectionEnd);
    }
  };
}
