/*
 * Shows the form for one master. Its values, checks and saving belong to MasterManagerStore, which
 * must be provided further up; only the wish to go back is passed out as an event.
 */
import { Component, inject, output } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { MasterManagerStore } from './master-manager-store';

@Component({
  selector: 'app-master-form',
  imports: [UI_KIT],
  templateUrl: './master-form.html',
  styles: `
    .hex {
      text-transform: uppercase;
    }
    [type='color'] {
      flex: none;
      order: -1;
    }
  `,
  host: { class: 'om-stack' },
})
export class MasterForm {
  readonly back = output();

  protected readonly store = inject(MasterManagerStore);
  protected readonly form = this.store.form;
}
