/*
 * Joins the pending tree, the print controls and the progress of a running print on one card. The
 * state stays in the two injected stores; the component adds functions that work out copies, facts
 * and status from a node when the template asks.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { FigurePipe } from '#screens/shared/format/amount-pipes';
import { UI_KIT } from '#screens/shared/ui-kit';
import { FactList } from '#screens/shared/ui/fact-list';
import { ExecutionPanel } from '../printing/execution-panel';
import { ExecutionStore } from '../printing/execution-store';
import { PrintControls } from '../printing/print-controls';
import { LabelTree } from '../tree/label-tree';
import { pendingFacts } from './pending-facts';
import { remainingCopies } from './pending-item';
import { PendingLabelsStore } from './pending-labels-store';
import { nodeStatus } from './pending-tree';

@Component({
  selector: 'app-pending-labels',
  imports: [UI_KIT, FigurePipe, RouterLink, ExecutionPanel, FactList, LabelTree, PrintControls],
  templateUrl: './pending-labels.html',
  styleUrls: ['../tree/explorer.css', './pending-labels.css'],
  host: { class: 'om-card' },
})
export class PendingLabels {
  protected readonly store = inject(PendingLabelsStore);
  protected readonly execution = inject(ExecutionStore);
  /**
   * Templates can reach only members of the component, so imported functions are exposed as
   * fields.
   */
  protected readonly copiesOf = remainingCopies;
  protected readonly factsOf = pendingFacts;
  protected readonly statusOf = nodeStatus;
}
