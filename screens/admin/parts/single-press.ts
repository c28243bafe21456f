import { Directive, output } from '@angular/core';

/**
 * A click that counts a double click once. Disabling the button while it works is not enough for an entry that must
 * not be stored twice: the local core has often answered before the second click lands.
 */
@Directive({ selector: 'button[appSinglePress]', host: { '(click)': 'press($event)' } })
export class SinglePress {
  readonly appSinglePress = output();

  protected press(event: MouseEvent): void {
    if (event.detail <= 1) {
      this.appSinglePress.emit();
    }
  }
}
