import { Component, computed, inject, linkedSignal } from '@angular/core';
import { Dialog } from '#screens/shared/dialogs/dialog';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { EmployeeSessionStore } from '#screens/shared/session/employee-session-store';
import { Button } from '#screens/shared/ui/button';
import { Autofocus } from '#screens/shared/ui/focus';
import { Icon } from '#screens/shared/ui/icon';
import { DOUBLE_PRESS } from '#screens/shared/ui/single-press';
import { listenToWindowKeys } from '#screens/shared/ui/window-keys';
import { isLockKey } from './lock/lock-store';

const ICONS = { alert: 'info-circle', confirm: 'question-circle', prompt: 'pencil' };

/** Draws the current message box above whatever screen is shown. */
@Component({
  selector: 'app-message-box-outlet',
  imports: [Autofocus, Button, Dialog, Icon],
  templateUrl: './message-box-outlet.html',
  styles:
    '.message { padding-block: var(--om-space-2); font-size: var(--om-text-lg); white-space: pre-line; overflow-wrap: anywhere; }',
  host: { '[inert]': 'session.locked()' },
})
export class MessageBoxOutlet {
  private readonly boxes = inject(MessageBoxes);

  protected readonly session = inject(EmployeeSessionStore);
  protected readonly icons = ICONS;
  /** A list of one, so that each box gets a dialog of its own. */
  protected readonly shown = computed(() => [this.boxes.current()].filter((box) => box !== undefined));
  protected readonly answer = linkedSignal({
    source: this.boxes.current,
    computation: (box) => box?.defaultAnswer ?? '',
  });

  constructor() {
    listenToWindowKeys((event) => this.keepKeyFromScreens(event));
  }

  private keepKeyFromScreens(event: KeyboardEvent): void {
    const box = this.boxes.current();
    if (!box || this.session.locked() || isLockKey(event)) {
      return;
    }
    event.stopImmediatePropagation();
    // The Enter that opened the box must not answer it when it is held, or pressed twice before anybody has read what is
    // lost. A till key must not reach the browser.
    const isHeldEnter = event.key === 'Enter' && event.repeat;
    const isUnread = box.danger === true && box.kind === 'confirm' && event.timeStamp - box.askedAt < DOUBLE_PRESS;
    const isTyped = (box.ignoresTyping === true || isUnread) && [' ', 'Enter'].includes(event.key);
    if (isHeldEnter || isTyped || /^F\d+$/.test(event.key)) {
      event.preventDefault();
    }
    if (event.key === 'Escape') {
      box.answer(null);
    }
  }
}
