import { ScrollingModule } from '@angular/cdk/scrolling';
import { Component, input, output, signal, type TemplateRef } from '@angular/core';
import { clamp } from '#common/plain-values';
import { UI_KIT } from '#screens/shared/ui-kit';
import type { Identified, LabelNode, NodeKind, TreeRow } from './label-node';
import type { TreeState } from './tree-state';

const ICONS: Record<NodeKind, string> = {
  group: 'receipt',
  product: 'box-seam',
  batch: 'layers',
  serial: 'layers',
  variant: 'layers',
  size: 'layers',
  item: 'upc',
};

/** Rows. As many are always drawn beyond the edge. */
const PAGE = 10;

/** A tree of labels with a checkbox on every node. It draws only the rows in view. */
@Component({
  selector: 'app-label-tree',
  imports: [UI_KIT, ScrollingModule],
  templateUrl: './label-tree.html',
  styleUrl: './label-tree.css',
})
export class LabelTree<Row extends Identified> {
  readonly label = input.required<string>();
  readonly state = input.required<TreeState<Row>>();
  /** What follows the label of a row; it is given the node. */
  readonly rowEnd = input.required<TemplateRef<{ $implicit: LabelNode<Row> }>>();
  readonly isCurrent = input.required<(node: LabelNode<Row>) => boolean>();
  readonly isHighlighted = input<(node: LabelNode<Row>) => boolean>(() => false);

  readonly activated = output<LabelNode<Row>>();
  readonly ticked = output<LabelNode<Row>>();
  readonly expanded = output<{ node: LabelNode<Row>; expand: boolean }>();

  protected readonly icons = ICONS;
  /** The arrow keys go from row to row, and Tab leaves them all. */
  protected readonly inUse = signal(false);
  protected readonly keyOf = (_index: number, { node }: TreeRow<Row>) => node.key;

  protected tickedCount({ rows }: LabelNode<Row>): number {
    const selected = this.state().selectedIds();
    return selected.size === 0 ? 0 : rows.reduce((count, { id }) => count + Number(selected.has(id)), 0);
  }

  /** The controls of a row never count as the row. */
  protected clickRow({ target }: Event, node: LabelNode<Row>): void {
    if (!(target instanceof Element && target.closest('button, input'))) {
      this.activated.emit(node);
    }
  }

  protected treeKeydown(event: KeyboardEvent, row: HTMLElement, node: LabelNode<Row>): void {
    const actions: Record<string, () => void> = {
      Enter: () => this.activated.emit(node),
      ' ': () => this.ticked.emit(node),
      ArrowLeft: () => this.expanded.emit({ node, expand: false }),
      ArrowRight: () => this.expanded.emit({ node, expand: true }),
      ArrowUp: () => focusRow(row, -1),
      ArrowDown: () => focusRow(row, 1),
      PageUp: () => focusRow(row, -PAGE),
      PageDown: () => focusRow(row, PAGE),
    };
    const action = actions[event.key];
    if (action && event.target === row) {
      event.preventDefault();
      action();
    }
  }
}

/** The browser alone would scroll the focused row away, and the focus would be lost with it. */
function focusRow(row: HTMLElement, step: number): void {
  const rows = [...(row.parentElement?.querySelectorAll<HTMLElement>('[role="treeitem"]') ?? [])];
  rows[clamp(rows.indexOf(row) + step, 0, rows.length - 1)]?.focus();
}
