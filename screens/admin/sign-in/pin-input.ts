import { Directive } from '@angular/core';
import { PIN_LENGTH } from '#common/staff/pin';

/** A masked field for a PIN. */
@Directive({
  selector: 'input[appPinInput]',
  host: {
    type: 'password',
    inputmode: 'numeric',
    autocomplete: 'off',
    class: 'om-input om-input--lg',
    style: 'letter-spacing: 0.4em',
    '[maxLength]': 'length',
  },
})
export class PinInput {
  protected readonly length = PIN_LENGTH;
}
