import { inject, Injectable } from '@angular/core';
import { CommandPace, KeyRun, mayBeginScan, SCAN_NOT_TAKEN } from '#common/barcodes/key-run';
import { ModalStack } from '../dialogs/modal-stack';
import { Timer } from '../state/timer';
import { pressAgain } from '../ui/press-again';
import { listenToWindowKeys } from '../ui/window-keys';
import { ScanWarning } from './scan-warning';
import { isTextField, UnprovenKeys } from './unproven-keys';

const SCAN_WITHOUT_FIELD = 'The scan was not taken. Click the field it is meant for, then scan again.';
const REFUSES_ANYWHERE = '[data-refuses-scans="anywhere"]';
const TAKES_ANYWHERE = '[data-takes-scans="anywhere"]';
const TAKES_STRAY = '[data-takes-scans="stray"]';

/** How long a scanner may halt in the middle of a code, a wireless one above all. */
const HALT_MS = 250;

/** A scanner presses these between its characters. */
const SHIFTING_KEYS = ['Shift', 'CapsLock'];

/**
 * Keeps a scan from pressing a button and from answering a dialog or drawer: its characters change nothing there and
 * its Enter confirms nothing.
 * A field that is meant for a barcode or a reference says so with `data-takes-scans`. There a scan replaces the text, and
 * in a dialog no other field takes one. Its value is "anywhere" when the dialog or page also fetches the scans that begin
 * on its other controls, and "stray" when a dialog, whose controls have uses of their own for a digit, hands it the
 * scans that end there. Outside a dialog, every text field takes scans but those in an element with `data-refuses-scans`,
 * whose value "anywhere" speaks for the whole window.
 * The guard must be the window's first listener.
 */
@Injectable({ providedIn: 'root' })
export class ScannerGuard {
  private readonly modals = inject(ModalStack);
  private readonly warning = inject(ScanWarning);
  private readonly runEnd = new Timer();
  private readonly pace = new CommandPace();
  /** The latest key, for as long as it is down. */
  private downKey = '';
  private current: { run: KeyRun; keys: UnprovenKeys } | null = null;
  private heard = new KeyRun(0);
  /** What the latest run spells, for the run that goes on with the same code. */
  private latest = { text: '', time: 0 };

  /** For a screen that keeps a key for later. It then asks whether a scan is refused, once the key's turn has come. */
  isHeldBack: (event: KeyboardEvent) => boolean = () => false;
  /** What a scanner has sent before the Enter under way. A screen that plays a held scan says so itself. */
  scannedCode = '';
  /** For a screen that must know which codes were turned away. */
  onRefused: (code: string) => void = () => undefined;

  constructor() {
    listenToWindowKeys((event) => this.hear(event));
    window.addEventListener('pointerdown', () => this.endRun()?.letThrough(), { capture: true });
    window.addEventListener('keyup', ({ code }) => this.release(code), { capture: true });
  }

  /** Whether a scan that arrives at this element changes nothing. */
  refuses(target: EventTarget | null): boolean {
    if (document.querySelector(REFUSES_ANYWHERE)) {
      return true;
    }
    const dialog = this.modals.top?.element;
    if (!isTextField(target)) {
      return !(dialog ?? document).querySelector(TAKES_ANYWHERE);
    }
    return dialog ? !target.hasAttribute('data-takes-scans') : target.closest('[data-refuses-scans]') !== null;
  }

  /** Moves the focus from another control of a dialog to the field that takes its stray scans. False without one. */
  focusStrayField(): boolean {
    const field = this.modals.top?.element.querySelector<HTMLInputElement>(TAKES_STRAY);
    if (!field || isTextField(document.activeElement)) {
      return false;
    }
    field.focus();
    return true;
  }

  private hear(event: KeyboardEvent): void {
    if (!event.isTrusted || SHIFTING_KEYS.includes(event.key)) {
      return;
    }
    if (!event.repeat && this.pace.isOfScanner(event.key, event.timeStamp, this.rollsOver(event))) {
      swallow(event);
      return;
    }
    this.follow(event);
    if (this.isHeldBack(event)) {
      this.endRun()?.letThrough();
      return;
    }
    if (event.key === 'Escape') {
      this.warning.hide();
    }
    const run = this.current?.run;
    if (run && (event.repeat || event.timeStamp > run.deadline || !mayBeginScan(run.text))) {
      this.endRun()?.letThrough();
    }
    // No scan begins with a space.
    if (isCharacter(event) && (event.key !== ' ' || this.current)) {
      this.addToRun(event);
      return;
    }
    this.latest.text = '';
    if (event.key === 'Enter' && this.current?.run.isLongEnoughForScan) {
      this.endScan(event);
    } else {
      this.endRun()?.letThrough();
    }
  }

  /** Also the keys that a screen holds back. */
  private follow(event: KeyboardEvent): void {
    const { key, repeat, timeStamp } = event;
    const isOfRun = !repeat && timeStamp <= this.heard.deadline;
    this.scannedCode = isOfRun && key === 'Enter' && this.heard.isCode ? this.heard.text : '';
    if (!isOfRun || !isCharacter(event)) {
      this.heard = new KeyRun(isCharacter(event) && mayBeginScan(key) ? timeStamp : 0);
    }
    this.heard.add(key);
  }

  /** A scanner too holds Ctrl or Alt down. */
  private rollsOver(event: KeyboardEvent): boolean {
    const isOverKey = this.downKey !== '';
    this.downKey = event.getModifierState(event.key) ? '' : event.code;
    return isOverKey;
  }

  private release(code: string): void {
    if (code === this.downKey) {
      this.downKey = '';
    }
  }

  private addToRun(event: KeyboardEvent): void {
    const { run, keys } = (this.current ??= this.startRun(event.timeStamp));
    run.add(event.key);
    keys.add(event, this.refuses(event.target));
    this.latest = { text: keys.before + keys.text, time: event.timeStamp };
    // Counted from now, since a busy window hears of a key late and has the next one waiting.
    this.runEnd.after(run.deadline - event.timeStamp, () => this.endRun()?.letThrough());
  }

  private startRun(time: number) {
    const { latest } = this;
    // A single key is a finger's, such as the quantity before a scan.
    const isHalted = latest.text.length > 1 && time <= latest.time + HALT_MS;
    return { run: new KeyRun(time), keys: new UnprovenKeys(isHalted ? latest.text : '') };
  }

  /** A dialog may open or close in the middle of a scan. Half a barcode can be all of another, so none of it counts. */
  private endScan(enter: KeyboardEvent): void {
    const keys = this.endRun();
    if (keys && this.focusStrayField()) {
      swallow(enter);
      keys.takeBack();
      keys.keepAlone(document.activeElement);
      this.warning.hide();
      pressAgain(enter);
    } else if (keys?.hasStrayed || this.refuses(enter.target)) {
      swallow(enter);
      keys?.takeBack();
      this.onRefused(keys?.text ?? '');
      this.warning.show(this.isInStep() ? SCAN_NOT_TAKEN : SCAN_WITHOUT_FIELD);
    } else {
      keys?.keepAlone(enter.target);
      this.warning.hide();
    }
  }

  private endRun(): UnprovenKeys | undefined {
    const keys = this.current?.keys;
    this.current = null;
    this.runEnd.cancel();
    return keys;
  }

  private isInStep(): boolean {
    return this.modals.top !== undefined || document.querySelector(REFUSES_ANYWHERE) !== null;
  }
}

function isCharacter({ key, repeat, ctrlKey, altKey, metaKey }: KeyboardEvent): boolean {
  return key.length === 1 && !(repeat || ctrlKey || altKey || metaKey);
}

function swallow(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}
