import { Component, input, output } from '@angular/core';
import { PIN_LENGTH } from '#common/staff/pin';
import { Icon } from './icon';

/** The dots and the keypad of a PIN. Content stands between them; content marked `cornerKey` fills the free key. */
@Component({
  selector: 'app-pin-pad',
  imports: [Icon],
  templateUrl: './pin-pad.html',
  styleUrl: './pin-pad.css',
})
export class PinPad {
  /** How many digits are typed. */
  readonly typed = input.required<number>();
  readonly disabled = input(false);
  readonly digit = output<string>();
  readonly erase = output();

  protected readonly places = Array.from({ length: PIN_LENGTH }, (_, place) => place);
  protected readonly upperDigits = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];
}
