import { booleanAttribute, Component, computed, input } from '@angular/core';
import type { ButtonLook, ButtonSize } from './button';
import { Icon } from './icon';
import { ignoreRepeatedPresses } from './single-press';
import type { Tone } from './tone';

/** A button that shows only an icon; its label is both its tooltip and its accessible name. */
@Component({
  selector: 'button[appIconButton]',
  imports: [Icon],
  template: `
    <app-icon [name]="appIconButton()" />
    <ng-content />
  `,
  host: {
    type: 'button',
    '[class]': 'classes()',
    '[disabled]': 'disabled()',
    '[title]': 'tooltip() ?? label()',
    '[attr.aria-label]': 'label()',
    '[attr.data-tone]': 'tone()',
  },
})
export class IconButton {
  readonly appIconButton = input.required<string>();
  readonly label = input.required<string>();
  readonly tooltip = input<string>();
  readonly look = input<ButtonLook>('ghost');
  readonly size = input<ButtonSize>('md');
  /** The colour it takes under the pointer. */
  readonly tone = input<Tone>();
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Counts a double click once, as a dangerous one always does: its second click could hit the row that moved up. */
  readonly singlePress = input(false, { transform: booleanAttribute });

  protected readonly classes = computed(
    () => `om-btn om-btn--icon om-btn--${this.look() || 'plain'} om-btn--${this.size()}`,
  );

  constructor() {
    ignoreRepeatedPresses(() => this.singlePress() || this.tone() === 'danger');
  }
}
