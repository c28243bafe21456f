import { Injectable, signal } from '@angular/core';
import { Timer } from '../state/timer';

const SHOWN_FOR_MS = 5000;

/** Tells the user that a barcode was scanned in vain. */
@Injectable({ providedIn: 'root' })
export class ScanWarning {
  private readonly hideTimer = new Timer();
  private readonly shown = signal(false);

  readonly visible = this.shown.asReadonly();

  show(): void {
    this.shown.set(true);
    this.hideTimer.after(SHOWN_FOR_MS, () => this.hide());
  }

  hide(): void {
    this.shown.set(false);
  }
}
