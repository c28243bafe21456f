import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PurchaseEntryStore } from './purchase-entry-store';

@Component({
  selector: 'app-leave-dialog',
  imports: [UI_KIT],
  template: `
    @let saving = store.saving.active();
    <app-dialog
      heading="Unsaved purchase changes"
      icon="exclamation-triangle"
      tone="warning"
      [busy]="saving"
      [closeButton]="false"
      (closed)="store.chooseLeave('STAY')"
    >
      <p>You have added or changed purchase details. What would you like to do?</p>
      <ng-container dialogFooter>
        <button appButton appAutofocus [disabled]="saving" (click)="store.chooseLeave('STAY')">Stay</button>
        <button appButton="danger-outline" [disabled]="saving" (click)="store.chooseLeave('CLEAR')">
          Clear & Leave
        </button>
        <button
          appButton="primary"
          keyHint="Ctrl+S"
          [busy]="saving"
          [disabled]="store.locked()"
          (click)="store.chooseLeave('SAVE')"
        >
          {{ saving ? 'Saving...' : 'Save Draft' }}
        </button>
      </ng-container>
    </app-dialog>
  `,
})
export class LeaveDialog {
  protected readonly store = inject(PurchaseEntryStore);
}
