import { Component, inject, input, numberAttribute, output } from '@angular/core';
import type { ButtonLook } from '#screens/shared/ui/button';
import { UI_KIT } from '#screens/shared/ui-kit';
import { StockCorrections } from './stock-corrections';

/** The frame that the stock tree's dialogs share. */
@Component({
  selector: 'app-correction-dialog',
  imports: [UI_KIT],
  template: `
    @let saving = corrections.saving.active();
    <app-dialog
      asksFirst
      [heading]="heading()"
      [width]="width()"
      [error]="corrections.feedback.error()"
      [busy]="saving"
      (closed)="corrections.close()"
      (submitted)="confirmed.emit()"
    >
      <ng-content />
      <ng-container dialogFooter>
        <button appButton [disabled]="saving" (click)="corrections.close()">Cancel</button>
        <button type="submit" [appButton]="look()" [busy]="saving" [disabled]="incomplete()">
          {{ saving ? 'Saving…' : confirmLabel() }}
        </button>
      </ng-container>
    </app-dialog>
  `,
})
export class CorrectionDialog {
  readonly heading = input.required<string>();
  readonly confirmLabel = input.required<string>();
  readonly width = input(480, { transform: numberAttribute });
  readonly look = input<ButtonLook>('primary');
  readonly incomplete = input(false);
  readonly confirmed = output();

  protected readonly corrections = inject(StockCorrections);
}
