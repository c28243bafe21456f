import { booleanAttribute, Component, effect, inject, input, output, untracked } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { injectLeaveQuestion } from '../state/unsaved-work';
import { Button } from '../ui/button';
import { DatePicker } from '../ui/date-picker';
import { EmptyState } from '../ui/empty-state';
import { FeedbackBanners } from '../ui/feedback-banners';
import { Field } from '../ui/field';
import { LoadingState } from '../ui/loading-state';
import { LockedWhile } from '../ui/locked-while';
import { AttendanceEntryStore } from './attendance-entry-store';
import { statusNote, workedTime } from './attendance-row';

/** Marks one day's attendance of all employees at once. It brings no frame; given a height, its list scrolls. */
@Component({
  selector: 'app-attendance-entry',
  imports: [Button, DatePicker, EmptyState, FeedbackBanners, Field, FormsModule, LoadingState, LockedWhile],
  providers: [AttendanceEntryStore],
  templateUrl: './attendance-entry.html',
  styleUrl: './attendance-entry.css',
  host: { class: 'om-stack om-gap-3' },
})
export class AttendanceEntry {
  /** Written with every saved day as the place where it was recorded. */
  readonly source = input('MANUAL_DESKTOP');
  readonly compact = input(false, { transform: booleanAttribute });
  readonly showReturn = input(false, { transform: booleanAttribute });
  readonly returned = output();

  protected readonly store = inject(AttendanceEntryStore);
  protected readonly statusNote = statusNote;
  protected readonly workedTime = workedTime;

  readonly confirmLeave = injectLeaveQuestion(() => this.isUnsaved());

  constructor() {
    effect(() => {
      this.source();
      untracked(() => void this.store.open());
    });
  }

  isUnsaved(): boolean {
    return this.store.isUnsaved();
  }

  /** Another day takes the place of what was typed for this one. */
  protected async chooseDate(date: string): Promise<void> {
    const shown = this.store.date();
    this.store.date.set(date);
    if (await this.confirmLeave()) {
      await this.store.open(date);
    } else {
      this.store.date.set(shown);
    }
  }
}
