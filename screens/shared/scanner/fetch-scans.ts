import { inject } from '@angular/core';
import { listenToWindowKeys } from '../ui/window-keys';
import { ScannerGuard } from './scanner-guard';
import { isTextField } from './unproven-keys';

/**
 * Gives the focus to the field with `data-takes-scans="anywhere"` when a scan begins on a button. It would be lost there,
 * and its Enter would press that button.
 */
export function fetchScans(focusField: () => void): void {
  const guard = inject(ScannerGuard);
  listenToWindowKeys(({ key, target }) => {
    if (/^\d$/.test(key) && !isTextField(target) && !guard.refuses(target)) {
      focusField();
    }
  });
}
