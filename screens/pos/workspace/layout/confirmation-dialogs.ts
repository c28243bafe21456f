/*
 * Gathers the services behind the confirmation questions for one shared template. The class
 * decides nothing itself: the markup reads from these services what is being asked and hands the
 * answers back to them, so a question's state outlives a redraw of the dialogs.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { OpenBills } from '../bills/open-bills';
import { PosWorkspaceStore } from '../bills/pos-workspace-store';
import { LineEditing } from '../cart/line-editing';
import { ShiftFlow } from '../shift/shift-flow';
import { Counter } from '../frame/counter';
import { LeaveFlow } from '../shift/leave-flow';

/** The questions before a line, a bill or the till itself is given up. */
@Component({
  selector: 'app-confirmation-dialogs',
  imports: [UI_KIT],
  templateUrl: './confirmation-dialogs.html',
})
export class ConfirmationDialogs {
  protected readonly store = inject(PosWorkspaceStore);
  protected readonly editing = inject(LineEditing);
  protected readonly bills = inject(OpenBills);
  protected readonly leaving = inject(LeaveFlow);
  protected readonly shift = inject(ShiftFlow);
  protected readonly counter = inject(Counter);
}
