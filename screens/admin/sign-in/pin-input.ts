/*
 * Turns an input into a large, masked PIN field with a numeric keyboard, which accepts no more
 * characters than a PIN has.
 */
import { Directive } from '@angular/core';
import { PIN_LENGTH } from '#common/staff/pin';
import { SecretInput } from '#screens/shared/ui/secret-input';

/** A masked field for a PIN. */
@Directive({
  selector: 'input[appPinInput]',
  hostDirectives: [SecretInput],
  host: {
    inputmode: 'numeric',
    class: 'om-input om-input--lg',
    style: 'letter-spacing: 0.4em',
    '[maxLength]': 'length',
  },
})
export class PinInput {
  protected readonly length = PIN_LENGTH;
}
