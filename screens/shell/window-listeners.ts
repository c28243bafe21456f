import { inject } from '@angular/core';
import { ScannerGuard } from '#screens/shared/scanner/scanner-guard';
import { hideClocksWhileTyping } from '#screens/shared/ui/clock-symbols';
import { selectNumbersOnFocus } from '#screens/shared/ui/number-selection';
import { keepNumbersAsTyped } from '#screens/shared/ui/number-typing';
import { leadToWrongField, refuseSavingWrongInput } from '#screens/shared/ui/refuse-saving';
import { clickWhatWasPressed, keepDoubleClicksTogether } from '#screens/shared/ui/steady-clicks';

/** What listens to the whole window. An event reaches these listeners in this order, and every other one after them. */
export function listenToWindow(): void {
  // The first, since the keys of a scan must reach nothing else.
  inject(ScannerGuard);
  selectNumbersOnFocus();
  keepNumbersAsTyped();
  keepDoubleClicksTogether();
  clickWhatWasPressed();
  hideClocksWhileTyping();
  // A press that it refuses saves nothing, so the next must not hear of it.
  refuseSavingWrongInput();
  leadToWrongField();
}
