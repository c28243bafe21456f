/*
 * Searches the printed labels and holds the tree, the selection and the detail for what was found.
 * The results sit in the page's store, and everything else is computed from them, so replacing the
 * rows rebuilds the tree.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { MOST_FOUND_LABELS } from '#common/labels/job-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { BarcodeCenterStore } from '../barcode-center-store';
import { TreeState } from '../tree/tree-state';
import { type PrintedNode, printedTree } from './printed-tree';

/** The search among the labels that have been printed. */
@Injectable()
export class PrintedLabelsStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly center = inject(BarcodeCenterStore);
  private readonly request = new LatestRequest();
  private readonly detailId = signal('');

  readonly searchQuery = signal('');
  readonly searchResults = this.center.searchResults;
  readonly searching = this.request.pending;
  /**
   * Found by id in the present results, so the detail empties once a new search no longer contains
   * the label.
   */
  readonly printedDetail = computed(() => this.searchResults().find(({ id }) => id === this.detailId()));
  readonly tree = new TreeState(computed(() => printedTree(this.searchResults())));
  readonly selectedPrintedRows = computed(() =>
    this.searchResults().filter(({ id }) => this.tree.selectedIds().has(id)),
  );
  /** More labels match than those listed. */
  readonly isCut = computed(() => this.searchResults().length >= MOST_FOUND_LABELS);

  readonly isInDetail = (node: PrintedNode): boolean => !node.isBranch && node.first.id === this.printedDetail()?.id;

  /** The list may end within the group. Labels that were not bought are listed by time, so all their groups may go on. */
  readonly isPartial = ({ isBranch, first, rows }: PrintedNode): boolean => {
    // For purchases, only the group holding the last listed row can be cut off. The check compares
    // objects, so tree rows must be the very objects of the results. If the list ends in a label
    // without a purchase, every group without one counts as partial.
    const last = this.searchResults().at(-1);
    return this.isCut() && isBranch && (last?.purchase_id ? rows.at(-1) === last : !first.purchase_id);
  };

  search(): Promise<void> {
    const text = this.searchQuery().trim();
    this.center.searchedText.set(text);
    return this.request.run(
      () => this.client.search(text),
      (rows) => {
        this.searchResults.set(rows);
        // The selected ids belong to the previous results.
        this.tree.clearSelection();
      },
      (failure) => this.center.feedback.fail(failure, 'Barcode search failed.'),
    );
  }

  activate(node: PrintedNode): void {
    if (node.isBranch) {
      this.tree.toggleExpanded(node);
    } else {
      this.detailId.set(node.first.id);
    }
  }
}
