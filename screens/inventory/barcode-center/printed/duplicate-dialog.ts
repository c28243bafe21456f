/*
 * Presents the dialog for duplicates; the rows, the reason, the number of copies and the printing
 * itself belong to DuplicateStore.
 */
import { Component, inject } from '@angular/core';
import { MAX_JOB_COPIES } from '#common/labels/copy-limits';
import { UI_KIT } from '#screens/shared/ui-kit';
import { DuplicateStore } from './duplicate-store';
import { printedName } from './printed-tree';

@Component({
  selector: 'app-duplicate-dialog',
  imports: [UI_KIT],
  templateUrl: './duplicate-dialog.html',
  styles: `
    .figure {
      font-size: var(--om-text-2xl);
      font-variant-numeric: tabular-nums;
    }
    ul {
      max-height: 120px;
      margin: 0;
      padding: 0;
      overflow: auto;
    }
  `,
})
export class DuplicateDialog {
  protected readonly store = inject(DuplicateStore);
  protected readonly nameOf = printedName;
  /**
   * Counts from 1 up to and including the limit, so a limit of 3 would give 1, 2, 3. Zero copies
   * is not offered.
   */
  protected readonly copyChoices = Array.from({ length: MAX_JOB_COPIES }, (_, index) => index + 1);
}
