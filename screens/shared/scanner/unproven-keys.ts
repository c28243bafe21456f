import { pressAgain } from '../ui/press-again';

type TextField = HTMLInputElement | HTMLTextAreaElement;
type Field = TextField | HTMLSelectElement;

const TEXT_FIELDS = 'textarea, input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"])';

export function isTextField(target: EventTarget | null): target is TextField {
  return target instanceof Element && target.matches(TEXT_FIELDS);
}

export function takesCodes(field: Element): boolean {
  return field.hasAttribute('data-takes-scans');
}

function isField(target: EventTarget | null): target is Field {
  return isTextField(target) || target instanceof HTMLSelectElement;
}

/**
 * Keys that may yet turn out to be a scan. A field takes them at once, so that typing never lags, and can be put back.
 * What a key does anywhere else cannot be taken back, so there it waits, and the keys after it wait behind it.
 */
export class UnprovenKeys {
  private readonly restorations = new Map<Field, () => void>();
  private readonly waiting: KeyboardEvent[] = [];

  /** What they spell. */
  text = '';
  /** They reached a place that takes no scan. */
  hasStrayed = false;

  /** The keys shortly before them may be the beginning of the same code. */
  constructor(readonly before: string) {}

  add(event: KeyboardEvent, isStray: boolean): void {
    const { target } = event;
    this.text += event.key;
    this.hasStrayed ||= isStray;
    // Space is a command in some fields.
    const isReversible = isField(target) && event.key !== ' ';
    if (this.waiting.length > 0 || (isStray && !isReversible)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.waiting.push(event);
    } else if (isField(target) && !this.restorations.has(target)) {
      this.restorations.set(target, restorationOf(target));
    }
  }

  /** They were typed by hand. */
  letThrough(): void {
    this.waiting.forEach(pressAgain);
  }

  takeBack(): void {
    this.restorations.forEach((restore) => restore());
  }

  /** They were a scan: in a field for codes it replaces what was there, or the two would read as a third. */
  keepAlone(target: EventTarget | null): void {
    if (target instanceof HTMLInputElement && takesCodes(target)) {
      const wholeCode = this.before + this.text;
      target.value = target.value.endsWith(wholeCode) ? wholeCode : this.text;
      target.dispatchEvent(new Event('input', { bubbles: true }));
      target.select();
    }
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
