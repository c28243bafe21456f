import { Component, computed, input } from '@angular/core';
import { Icon } from '#screens/shared/ui/icon';

/** The line in the bottom bar of a printing page: the error when there is one, else the message. */
@Component({
  selector: 'app-status-line',
  imports: [Icon],
  template: `
    @if (text()) {
      <app-icon [name]="error() ? 'exclamation-circle-fill' : 'info-circle'" />
      <span>{{ text() }}</span>
    }
  `,
  host: { class: 'om-row', role: 'status', '[class.om-text-danger]': 'error()' },
})
export class StatusLine {
  readonly error = input('');
  readonly message = input('');

  protected readonly text = computed(() => this.error() || this.message());
}
