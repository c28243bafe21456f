import { Directive } from '@angular/core';

/**
 * A masked field whose text the browser must not keep, or it would offer it to the next person at the keyboard. Browsers
 * ask to save any password but one that serves once.
 */
@Directive({
  selector: 'input[appSecretInput]',
  host: { type: 'password', autocomplete: 'one-time-code' },
})
export class SecretInput {}
