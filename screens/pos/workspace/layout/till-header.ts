/*
 * Renders the top line of the till with shop name, role tag, user and exit button. Names and mode
 * are read through signals, so the header follows a change of user or mode. Closing is passed on
 * as a request to the leave flow rather than done here.
 */
import { Component, computed, inject } from '@angular/core';
import { initialsOf } from '#screens/shared/format/initials';
import { ShopProfileStore } from '#screens/shared/session/shop-profile-store';
import { UI_KIT } from '#screens/shared/ui-kit';
import { Counter } from '../frame/counter';
import { LeaveFlow } from '../shift/leave-flow';

/**
 * The empty mark is falsy, so the template draws no tag at all for GENERAL.
 */
const ROLE_MARKS = { GENERAL: '', BILLING: 'Billing', PAYMENT: 'Cashier' };

@Component({
  selector: 'app-till-header',
  imports: [UI_KIT],
  template: `
    <app-icon class="om-text-accent" name="shop" />
    <h1 class="om-truncate">{{ shopName() }}</h1>
    @if (roleMark(); as mark) {
      <span class="om-tag" data-tone="info" role="note" aria-label="Logged-in POS role">{{ mark }}</span>
    }
    <span class="om-push om-avatar" aria-hidden="true">{{ initials() }}</span>
    <span class="om-nowrap">{{ counter.currentUserName() }}</span>
    <button appButton="ghost" size="sm" icon="x-lg" (click)="leaving.requestExit()">Close POS</button>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: var(--om-space-2);
      height: 40px;
      padding: var(--om-space-1) var(--om-space-3) 0 var(--om-space-4);
      background: var(--om-surface);
    }
    h1,
    :host > app-icon {
      font-size: var(--om-text-xl);
    }
    .om-avatar {
      width: 24px;
      height: 24px;
      font-size: var(--om-text-xs);
    }
  `,
})
export class TillHeader {
  protected readonly counter = inject(Counter);
  protected readonly leaving = inject(LeaveFlow);
  protected readonly shopName = inject(ShopProfileStore).shopName;
  /**
   * The workspace mode is the key of the table; BILLING, for example, gives "Billing". A further
   * mode needs an entry there as well.
   */
  protected readonly roleMark = computed(() => ROLE_MARKS[this.counter.workspaceMode()]);
  /**
   * Derived from the same name that stands beside the avatar, so the two cannot disagree.
   */
  protected readonly initials = computed(() => initialsOf(this.counter.currentUserName()));
}
