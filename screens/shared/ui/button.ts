import { booleanAttribute, Component, computed, input } from '@angular/core';
import { Icon } from './icon';

export type ButtonLook = 'primary' | 'success' | 'danger' | 'danger-outline' | 'danger-ghost' | 'ghost' | '';
export type ButtonSize = 'sm' | 'md' | 'lg';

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
    '[disabled]': 'disabled() || busy()',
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
  /** Shows a spinner and takes no further press. */
  readonly busy = input(false);

  protected readonly classes = computed(() => `om-btn om-btn--${this.appButton() || 'plain'} om-btn--${this.size()}`);
}
