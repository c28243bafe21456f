import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { BulkMoveStore } from './bulk-move-store';

@Component({
  selector: 'app-bulk-destination',
  imports: [UI_KIT],
  template: `
    <app-field label="Move To">
      <select class="om-input" [(ngModel)]="store.status">
        <option value="DAMAGED">Damaged</option>
        <option value="LOST">Lost</option>
        <option value="OTHER">Other / Non-sellable</option>
        <option disabled>Another Store — Not yet available</option>
      </select>
    </app-field>
    <app-field label="Reason">
      <select class="om-input" [(ngModel)]="store.reason">
        @for (reason of bulkReasons; track reason) {
          <option [value]="reason">{{ reason }}</option>
        }
      </select>
    </app-field>
    <app-field
      class="om-span-all"
      [label]="store.needsNote() ? 'Required Note' : 'Optional Note'"
      [required]="store.needsNote()"
    >
      <textarea class="om-input" rows="2" maxlength="500" [(ngModel)]="store.note"></textarea>
    </app-field>
  `,
  host: { class: 'om-grid om-grid--2 om-gap-3' },
})
export class BulkDestination {
  protected readonly store = inject(BulkMoveStore);
  protected readonly bulkReasons = ['Damage', 'Missing', 'Correction', 'Other'];
}
