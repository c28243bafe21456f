import { Injectable, signal } from '@angular/core';
import { SCAN_NOT_TAKEN } from '#common/barcodes/key-run';
import { Timer } from '../state/timer';

const SHOWN_FOR_MS = 5000;

/** Tells the user that a barcode was scanned in vain. */
@Injectable({ providedIn: 'root' })
export class ScanWarning {
  private readonly hideTimer = new Timer();
  private readonly shown = signal<string | null>(null);

  readonly text = this.shown.asReadonly();

  show(text = SCAN_NOT_TAKEN): void {
    this.shown.set(text);
    this.hideTimer.after(SHOWN_FOR_MS, () => this.hide());
  }

  hide(): void {
    this.shown.set(null);
  }
}
