import { inject, Injectable } from '@angular/core';
import { KeyRun, mayBeginScan, SCAN_NOT_TAKEN } from '#common/barcodes/key-run';
import { ModalStack } from '../dialogs/modal-stack';
import { Timer } from '../state/timer';
import { NUMBER_FIELD } from '../ui/number-selection';
import { listenToWindowKeys } from '../ui/window-keys';
import { ScanWarning } from './scan-warning';
import { isField, isTextField, type TextField, UnprovenKeys } from './unproven-keys';

const SCAN_WITHOUT_FIELD = 'The scan was not taken. Click the field it is meant for, then scan again.';
const REFUSES_SCANS = '[data-refuses-scans]';
const TAKES_SCANS = '[data-takes-scans]';
const TAKES_ANYWHERE = 'input[data-takes-scans="anywhere"]';

/** In characters. */
const LONGEST_AMOUNT = 7;

/** A scanner presses these between its characters. */
const SHIFTING_KEYS = ['Shift', 'CapsLock'];

declare global {
  interface HTMLElementEventMap {
    /** A scanned code. */
    scan: CustomEvent<string>;
    /** Text that came as no finger types, and without an Enter. */
    burst: CustomEvent<string>;
  }
}

/** A screen that holds its input while earlier input waits for an answer. */
export interface WaitingScreen {
  /** Answers how to withdraw the key, if it has to wait. */
  holdKey: (event: KeyboardEvent, beforeTyping: () => void) => (() => void) | undefined;
  /** False if the scan need not wait. Else the screen hands it over once its turn has come. */
  holdsScan: (code: string) => boolean;
  noteRefused: (code: string) => void;
}

/**
 * Tells a scan from typing, and hands its code over whole. Its keys act nowhere: no field keeps them, and its Enter
 * confirms nothing.
 * A field that is meant for a barcode or a reference says so with `data-takes-scans`. It is filled with the code, and
 * hears the event `scan`. With the value "anywhere" it also takes what is scanned while another control of its dialog
 * or page has the focus. Without such a field a dialog takes no scan. A page takes it as typing, but not in a number,
 * where it would be a quantity or a price. While an element with `data-refuses-scans` is shown, a scan changes nothing in
 * the whole window.
 * The guard must be the window's first listener.
 */
@Injectable({ providedIn: 'root' })
export class ScannerGuard {
  private readonly modals = inject(ModalStack);
  private readonly warning = inject(ScanWarning);
  private readonly runEnd = new Timer();
  private keys: UnprovenKeys | null = null;
  /** What follows a scan at once is the scanner's: some press Enter twice, and a customer's code may hold any key. */
  private echo = new KeyRun(0);
  private latestEnter = new KeyRun(0);

  screen: WaitingScreen | null = null;

  constructor() {
    listenToWindowKeys((event) => this.hear(event));
    const endTyping = ({ timeStamp }: Event) => this.keys?.run.isUnderWay(timeStamp) || this.endTyping();
    window.addEventListener('pointerdown', endTyping, { capture: true });
  }

  /** Gives a code to the field that takes scans at this moment. Without one it is named, and nothing changes. */
  handOver(code: string): void {
    const field = this.place();
    if (!field) {
      this.screen?.noteRefused(code);
      const isInStep = this.modals.top !== undefined || document.querySelector(REFUSES_SCANS) !== null;
      this.warning.show(isInStep ? SCAN_NOT_TAKEN : SCAN_WITHOUT_FIELD);
      return;
    }
    this.warning.hide();
    field.focus();
    field.value = code;
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.select();
    field.dispatchEvent(new CustomEvent('scan', { detail: code, bubbles: true }));
  }

  private place(): TextField | null {
    const focused = isTextField(document.activeElement) ? document.activeElement : null;
    const dialog = this.modals.top?.element;
    if (document.querySelector(REFUSES_SCANS)) {
      return null;
    }
    if (focused?.matches(TAKES_SCANS)) {
      return focused;
    }
    const typedInto = dialog || focused?.matches(NUMBER_FIELD) ? null : focused;
    return (dialog ?? document).querySelector<HTMLInputElement>(TAKES_ANYWHERE) ?? typedInto;
  }

  private hear(event: KeyboardEvent): void {
    const { key, timeStamp, repeat } = event;
    if (!event.isTrusted || SHIFTING_KEYS.includes(key)) {
      return;
    }
    const keys = this.keys?.goOnWith(event) ? this.keys : null;
    // No finger presses Enter twice so soon.
    const isSecondEnter = key === 'Enter' && !repeat && timeStamp <= this.latestEnter.deadline;
    const isEcho = timeStamp <= this.echo.deadline || isSecondEnter;
    if (isEcho) {
      this.echo = new KeyRun(timeStamp);
    }
    if (key === 'Enter') {
      this.latestEnter = new KeyRun(timeStamp);
    }
    if (isCharacter(event) && (keys || (isEcho ? mayBeginScan(key) : key !== ' '))) {
      this.add(event, keys ?? this.begin(timeStamp, isEcho));
    } else if (key === 'Enter' && keys?.run.isScan) {
      this.endScan(event, keys);
    } else if (isEcho && key !== 'Tab') {
      swallow(event);
    } else {
      this.endTyping();
      if (key === 'Escape') {
        this.warning.hide();
      }
    }
  }

  private begin(time: number, isEcho: boolean): UnprovenKeys {
    this.endTyping();
    return (this.keys = new UnprovenKeys(new KeyRun(time), isEcho));
  }

  private add(event: KeyboardEvent, keys: UnprovenKeys): void {
    keys.add(event);
    const hold = () => this.screen?.holdKey(event, () => keys.remember(document.activeElement));
    const withdraw = keys.mustWait ? undefined : hold();
    if (withdraw) {
      swallow(event);
      keys.onTakeBack(withdraw);
    } else if (keys.mustWait || this.actsOnKeys(event)) {
      swallow(event);
      keys.wait(event);
    } else {
      keys.remember(event.target);
    }
    // Counted from now, since a busy window hears of a key late and has the next one waiting.
    this.runEnd.after(keys.run.patience, () => (keys.run.isScan ? this.endTyping() : keys.letThrough()));
  }

  private endScan(enter: KeyboardEvent, keys: UnprovenKeys): void {
    this.echo = new KeyRun(enter.timeStamp);
    const place = this.place();
    if (place && !place.matches(TAKES_SCANS)) {
      this.forget();
    } else {
      swallow(enter);
      this.takeScan(keys);
    }
  }

  /** Without an Enter it stays where it was typed: a remote desktop too may send its text in one go. No amount is so long. */
  private endTyping(): void {
    const { keys } = this;
    const target = keys?.target ?? null;
    const field = isTextField(target) ? target : null;
    const isAmount = field?.matches(NUMBER_FIELD) === true && !field.matches(TAKES_SCANS);
    if (keys?.run.isScan && (!keys.areTyped || (isAmount && keys.run.text.length > LONGEST_AMOUNT))) {
      this.takeScan(keys);
      return;
    }
    this.forget();
    keys?.letThrough();
    if (keys?.run.isScan) {
      field?.dispatchEvent(new CustomEvent('burst', { detail: keys.run.text }));
    }
  }

  /** A dialog may open or close in the middle of a scan: only the end of it tells what it is for. */
  private takeScan(keys: UnprovenKeys): void {
    this.forget();
    keys.takeBack();
    if (!this.screen?.holdsScan(keys.run.text)) {
      this.handOver(keys.run.text);
    }
  }

  private forget(): void {
    this.keys = null;
    this.runEnd.cancel();
  }

  /** Buttons and rows have uses of their own for a key, and some fields for Space. */
  private actsOnKeys({ target, key }: KeyboardEvent): boolean {
    const isText = isField(target) && key !== ' ';
    return !isText && ((!isTextField(target) && this.modals.top !== undefined) || this.place() === null);
  }
}

function isCharacter({ key, repeat, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  return key.length === 1 && !(repeat || ctrlKey || altKey || metaKey);
}

function swallow(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
