import { computed, signal } from '@angular/core';
import { branchKeys, type Identified, type LabelNode, visibleRows } from './label-node';

/** What is expanded and what is ticked in a tree of labels. Neither rebuilds the tree. */
export class TreeState<Row extends Identified> {
  readonly expandedKeys = signal<ReadonlySet<string>>(new Set());
  readonly selectedIds = signal<ReadonlySet<string>>(new Set());
  readonly visibleRows = computed(() => visibleRows(this.nodes(), this.expandedKeys()));

  constructor(private readonly nodes: () => readonly LabelNode<Row>[]) {}

  toggleExpanded(node: LabelNode<Row>, expand = !this.expandedKeys().has(node.key)): void {
    if (node.isBranch) {
      this.expandedKeys.update((keys) => withMembers(keys, [node.key], expand));
    }
  }

  expandAll(): void {
    this.expandedKeys.set(new Set(branchKeys(this.nodes())));
  }

  collapseAll(): void {
    this.expandedKeys.set(new Set());
  }

  /** Ticks every label under the node, or unticks them when all are ticked. */
  toggleSelected(node: LabelNode<Row>): void {
    const ids = node.rows.map(({ id }) => id);
    this.selectedIds.update((selected) => withMembers(selected, ids, !ids.every((id) => selected.has(id))));
  }

  clearSelection(): void {
    this.selectedIds.set(new Set());
  }
}

function withMembers(set: ReadonlySet<string>, members: readonly string[], present: boolean): Set<string> {
  const changed = new Set(set);
  members.forEach((member) => (present ? changed.add(member) : changed.delete(member)));
  return changed;
}
