/*
 * Derives everything about the waiting labels from the page's queue through a chain of computed
 * signals: queue to items, items to matches, matches to tree nodes. A reload of the queue
 * therefore updates the tree, the counts and the detail pane without further calls. Selection and
 * expansion live in the tree state, while the detail and the focus are kept as node keys.
 * Expansion set by hand is also written to session storage and read back on construction.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { Timer } from '#screens/shared/state/timer';
import { sessionStore } from '#screens/shared/state/window-storage';
import { BarcodeCenterStore } from '../barcode-center-store';
import { branchKeys, findNode } from '../tree/label-node';
import { TreeState } from '../tree/tree-state';
import { pendingItems, remainingCopies, searchTextOf } from './pending-item';
import { type GroupMode, type PendingNode, pendingTree } from './pending-tree';

const EXPANDED_KEY = 'ormida.barcode.expanded';
const NEXT_LOOK_MS = 3000;

/** The labels that wait to be printed, as a tree to search and choose from. */
@Injectable()
export class PendingLabelsStore {
  private readonly center = inject(BarcodeCenterStore);
  private readonly focusedTreeKey = signal('');
  private readonly detailKey = signal('');

  readonly queueQuery = signal('');
  readonly groupMode = signal<GroupMode>('SERIAL');

  private readonly items = computed(() => pendingItems(this.center.queue()));
  /**
   * Kept apart from the filter so that typing does not build the texts again; they change with the
   * items alone.
   */
  private readonly searchTexts = computed(() => this.items().map(searchTextOf));
  private readonly searchTerm = computed(() => this.queueQuery().trim().toLowerCase());
  readonly pendingLabels = computed(() => {
    const term = this.searchTerm();
    if (!term) {
      return this.items();
    }
    const texts = this.searchTexts();
    // Texts and items are matched by position, so both must come from the same unfiltered list in
    // the same order.
    return this.items().filter((_item, position) => texts[position]?.includes(term));
  });
  /**
   * Counts the whole queue, whatever the search hides.
   */
  readonly pendingCount = computed(() => remainingCopies(this.items()));

  private readonly nodes = computed(() => pendingTree(this.pendingLabels(), this.groupMode()));
  readonly tree = new TreeState(this.nodes);
  /** Looked up in the present tree, so that the pane never shows the counts from before a print. */
  readonly detailNode = computed(() => findNode(this.nodes(), this.detailKey()));
  readonly selectedJobs = computed(() => {
    const selected = this.tree.selectedIds();
    // Filters all items, not just the matches, so a label hidden by the search still counts while
    // its id is selected.
    return this.items().filter(({ id }) => selected.has(id));
  });
  readonly selectedRemaining = computed(() => remainingCopies(this.selectedJobs()));

  constructor() {
    const stored = sessionStore.readJson(EXPANDED_KEY);
    // Stored content that is not an array counts as nothing expanded.
    this.tree.expandedKeys.set(new Set(Array.isArray(stored) ? stored.map(String) : []));
    // Asks for new labels just while none are waiting.
    new Timer().every(NEXT_LOOK_MS, () => this.pendingCount() === 0 && this.center.lookForLabels());
  }

  readonly isFocused = (node: PendingNode): boolean => node.key === this.focusedTreeKey();

  readonly isHighlighted = ({ rows }: PendingNode): boolean => {
    const typed = this.queueQuery().toLowerCase();
    return (
      this.searchTerm() !== '' && rows.some(({ job }) => Object.values(job).join(' ').toLowerCase().includes(typed))
    );
  };

  /** Only matching labels stay in the tree, so showing the matches means opening every branch that is left. */
  updateTreeSearch(text: string): void {
    this.queueQuery.set(text);
    if (this.searchTerm()) {
      // The nodes already reflect the new text, because computed signals are brought up to date
      // when read. The opened branches are not stored here, but a later toggle stores them with
      // the rest.
      this.tree.expandedKeys.update((keys) => new Set([...keys, ...branchKeys(this.nodes())]));
    }
  }

  changeGroup(mode: GroupMode): void {
    // Node keys depend on the grouping, so the selection, detail and expansion of the old tree are
    // dropped with it.
    this.groupMode.set(mode);
    this.tree.clearSelection();
    this.detailKey.set('');
    this.collapseAll();
  }

  selectTreeNode(node: PendingNode): void {
    this.detailKey.set(node.key);
    this.focusedTreeKey.set(node.key);
  }

  toggleNode(node: PendingNode): void {
    this.tree.toggleSelected(node);
    this.selectTreeNode(node);
  }

  toggleExpanded(node: PendingNode, expand?: boolean): void {
    // Leaves have nothing to open, so a call for one changes neither focus nor storage.
    if (node.isBranch) {
      this.tree.toggleExpanded(node, expand);
      this.focusedTreeKey.set(node.key);
      this.storeExpansion();
    }
  }

  expandAll(): void {
    this.tree.expandAll();
    this.storeExpansion();
  }

  collapseAll(): void {
    this.tree.collapseAll();
    sessionStore.write(EXPANDED_KEY, null);
  }

  private storeExpansion(): void {
    sessionStore.writeJson(EXPANDED_KEY, [...this.tree.expandedKeys()]);
  }
}
