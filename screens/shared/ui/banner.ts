import { booleanAttribute, Component, computed, input, output } from '@angular/core';
import { Icon } from './icon';
import { IconButton } from './icon-button';
import type { Tone } from './tone';

const ICONS: Record<Tone, string> = {
  neutral: 'info-circle',
  info: 'info-circle-fill',
  success: 'check-circle-fill',
  warning: 'exclamation-triangle-fill',
  danger: 'exclamation-circle-fill',
};

/** A message across the page. Content marked `bannerActions` stands at its right end. */
@Component({
  selector: 'app-banner',
  imports: [Icon, IconButton],
  template: `
    <app-icon [name]="shownIcon()" />
    <div class="om-fill">
      @if (heading()) {
        <p class="om-strong">{{ heading() }}</p>
      }
      <ng-content />
    </div>
    <ng-content select="[bannerActions]" />
    @if (dismissible()) {
      <button appIconButton="x-lg" size="sm" label="Dismiss" [tone]="tone()" (click)="dismissed.emit()"></button>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex: none;
      align-items: flex-start;
      gap: 10px;
      padding: 9px var(--om-space-3);
      border: 1px solid var(--om-tone-border);
      border-radius: var(--om-radius);
      background: var(--om-tone-soft);
      color: var(--om-tone);
      overflow-wrap: anywhere;
    }
    app-icon {
      margin-top: 3px;
      font-size: var(--om-text-lg);
    }
    button {
      margin: -4px -6px -4px 0;
      color: inherit;
      font-size: var(--om-text-sm);
    }
  `,
  host: { '[attr.data-tone]': 'tone()', '[attr.role]': 'tone() === "danger" ? "alert" : "status"' },
})
export class Banner {
  readonly tone = input<Tone>('info');
  readonly heading = input<string>();
  readonly icon = input<string>();
  readonly dismissible = input(false, { transform: booleanAttribute });
  readonly dismissed = output();

  protected readonly shownIcon = computed(() => this.icon() ?? ICONS[this.tone()]);
}
