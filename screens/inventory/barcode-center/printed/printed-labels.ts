/*
 * Shows the search among printed labels as a tree with a detail pane, and offers duplicates
 * through a second store. It holds no state; what is listed comes from PrintedLabelsStore and what
 * may be reprinted from DuplicateStore.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { LabelTree } from '../tree/label-tree';
import { DuplicateStore } from './duplicate-store';
import { PrintedLabelsStore } from './printed-labels-store';
import { printedFacts } from './printed-tree';

@Component({
  selector: 'app-printed-labels',
  imports: [UI_KIT, RouterLink, FactList, LabelTree],
  templateUrl: './printed-labels.html',
  styleUrl: '../tree/explorer.css',
  styles: `
    app-search-box {
      flex: 1 1 320px;
      max-width: 520px;
    }
    .cut {
      padding: var(--om-space-2) var(--om-space-4);
    }
  `,
  host: { class: 'om-card' },
})
export class PrintedLabels {
  protected readonly store = inject(PrintedLabelsStore);
  protected readonly duplicates = inject(DuplicateStore);
  /**
   * Exposed as a field because the template cannot call an imported function directly.
   */
  protected readonly factsOf = printedFacts;
}
