/*
 * Asks what to do with unsaved purchase changes and emits the answer; saving and leaving are up to
 * the parent. Closing the dialog counts as staying, and the save button and the save key share one
 * method.
 */
import { Component, input, output } from '@angular/core';
import { onSaveKey } from '#screens/shared/ui/save-key';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { LeaveChoice } from '../draft/leave-question';

@Component({
  selector: 'app-leave-dialog',
  imports: [UI_KIT],
  template: `
    <app-dialog
      heading="Unsaved purchase changes"
      icon="exclamation-triangle"
      tone="warning"
      [busy]="saving()"
      [closeButton]="false"
      (closed)="chosen.emit('STAY')"
    >
      <p>You have added or changed purchase details. What would you like to do?</p>
      <ng-container dialogFooter>
        <button appButton appAutofocus [disabled]="saving()" (click)="chosen.emit('STAY')">Stay</button>
        <button appButton="danger-outline" [disabled]="saving()" (click)="chosen.emit('CLEAR')">Clear & Leave</button>
        <button appButton="primary" keyHint="Ctrl+S" [busy]="saving()" [disabled]="locked()" (click)="save()">
          {{ saving() ? 'Saving...' : 'Save Draft' }}
        </button>
      </ng-container>
    </app-dialog>
  `,
})
export class LeaveDialog {
  /**
   * While true, Stay and Clear & Leave are disabled too, so the answer cannot be changed by button
   * during a save.
   */
  readonly saving = input.required<boolean>();
  /** The draft cannot be saved now. */
  readonly locked = input(false);
  readonly chosen = output<LeaveChoice>();

  constructor() {
    onSaveKey(() => this.save());
  }

  /** Behind the dialog a date may be waiting to be mended, and the purchase still has the one before it. */
  protected save(): void {
    // The whole document is searched because the marked field lies outside this dialog. If one is
    // found, the answer is STAY, which leads back to the field instead of storing the older date.
    this.chosen.emit(document.querySelector('[data-unreadable]') ? 'STAY' : 'SAVE');
  }
}
