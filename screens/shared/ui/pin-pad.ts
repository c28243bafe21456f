import { NgTemplateOutlet } from '@angular/common';
import { Component, input, output } from '@angular/core';
import { PIN_LENGTH } from '#common/staff/pin';
import { Icon } from './icon';
import { ignoreRepeatedPresses } from './single-press';

/** The dots and the keypad of a PIN. Content stands between them. */
@Component({
  selector: 'app-pin-pad',
  imports: [Icon, NgTemplateOutlet],
  templateUrl: './pin-pad.html',
  styleUrl: './pin-pad.css',
  // A barcode's digits would count as wrong PINs, and a few of those lock the person out.
  host: { 'data-refuses-scans': '', '(click)': 'isInUse = true' },
})
export class PinPad {
  /** How many digits are typed. */
  readonly typed = input.required<number>();
  readonly dotsLabel = input('PIN length');
  readonly disabled = input(false);
  /** Adds a ✓ key of this name. */
  readonly confirmLabel = input<string>();
  readonly canConfirm = input(false);
  readonly digit = output<string>();
  readonly erase = output();
  readonly confirm = output();

  protected readonly places = Array.from({ length: PIN_LENGTH }, (_, place) => place);
  protected readonly upperDigits = ['1', '2', '3', '4', '5', '6', '7', '8', '9'];

  protected isInUse = false;

  constructor() {
    // A double click on one's name ends on the key that takes its place. Later ones are digits, such as those of 1111.
    ignoreRepeatedPresses(() => !this.isInUse);
  }
}
