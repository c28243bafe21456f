import { Component, input } from '@angular/core';
import { ignoreRepeatedPresses } from '#screens/shared/ui/single-press';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { CommandButton } from '../commands/till-commands';

/**
 * A counter's actions, each with its key. Pressing one with the pointer leaves the focus in the scan field. A click on one
 * that is greyed out can still be held: the bill or line that it needs may be on its way.
 */
@Component({
  selector: 'app-action-bar',
  imports: [UI_KIT],
  template: `
    @for (action of actions(); track action.icon) {
      @if (action.shown !== false) {
        <button
          [appButton]="action.look === 'primary' && !hasBill() ? '' : action.look"
          [class.main]="action.look === 'primary'"
          [ariaDisabled]="action.disabled"
          (mousedown)="$event.preventDefault()"
          (click)="action.disabled || action.run()"
        >
          <app-icon [name]="action.icon" />
          @if (action.key) {
            <kbd aria-hidden="true">{{ action.key }}</kbd>
          }
          <span>{{ action.label }}</span>
        </button>
      }
    }
  `,
  styleUrl: './action-bar.css',
  host: { role: 'group', 'aria-label': 'POS actions' },
})
export class ActionBar {
  readonly actions = input.required<CommandButton[]>();
  /** What takes the money for a bill stands out only then. */
  readonly hasBill = input.required<boolean>();

  constructor() {
    ignoreRepeatedPresses(() => true);
  }
}
