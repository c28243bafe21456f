import { booleanAttribute, Component, computed, input } from '@angular/core';
import { Icon } from './icon';
import { ignoreRepeatedPresses } from './single-press';

export type ButtonLook = 'primary' | 'success' | 'danger' | 'danger-outline' | 'danger-ghost' | 'ghost' | '';
export type ButtonSize = 'sm' | 'md' | 'lg';

const QUIET_LOOKS: readonly ButtonLook[] = ['', 'ghost'];

/**
 * A button that commits something counts a double click once: every coloured one, and every one that binds `busy`. The
 * quiet ones count each click, as steppers must.
 */
@Component({
  selector: 'button[appButton]',
  imports: [Icon],
  template: `
    @if (busy()) {
      <span class="om-spinner" aria-hidden="true"></span>
    } @else if (icon(); as name) {
      <app-icon [name]="name" />
    }
    <ng-content />
    @if (keyHint()) {
      <kbd aria-hidden="true">{{ keyHint() }}</kbd>
    }
  `,
  host: {
    '[class]': 'classes()',
    '[type]': 'type()',
    // A disabled button would lose the focus, and a dialog that it opens could not give it back.
    '[disabled]': 'disabled() && !busy()',
    '[attr.aria-disabled]': 'ariaDisabled() || busy() || null',
    '[attr.data-commits]': "commits() ? '' : null",
    '[attr.aria-busy]': 'busy() || null',
    '[attr.aria-keyshortcuts]': 'keyHint() || null',
  },
})
export class Button {
  readonly appButton = input<ButtonLook>('');
  readonly size = input<ButtonSize>('md');
  readonly type = input<'button' | 'submit'>('button');
  readonly icon = input<string>();
  readonly keyHint = input<string>();
  readonly disabled = input(false, { transform: booleanAttribute });
  /** Greyed out, but still pressed: what it needs may be on its way. */
  readonly ariaDisabled = input(false);
  /** Shows a spinner and takes no further press. */
  readonly busy = input<boolean>();

  protected readonly classes = computed(() => `om-btn om-btn--${this.appButton() || 'plain'} om-btn--${this.size()}`);
  protected readonly commits = computed(() => !QUIET_LOOKS.includes(this.appButton()) || this.busy() !== undefined);

  constructor() {
    ignoreRepeatedPresses(this.commits);
  }
}
