/*
 * Shows the permission catalogue as a tree flattened into rows, one box per mode. Which nodes are
 * open is kept here, while the modes live in the `RolesStore` that the table injects, so a choice
 * goes to the store and comes back through its draft.
 */
import { Component, computed, inject, signal } from '@angular/core';
import type { PermissionMode } from '#common/staff/access-codes';
import { PERMISSION_CATALOGUE, PERMISSION_MODE_COLUMNS, type PermissionNode } from '#common/staff/permission-catalogue';
import { RolesStore } from './roles-store';

@Component({
  selector: 'app-permission-table',
  templateUrl: './permission-table.html',
  styleUrl: './permission-table.css',
  host: { class: 'om-table-frame' },
})
export class PermissionTable {
  protected readonly store = inject(RolesStore);
  protected readonly modes = PERMISSION_MODE_COLUMNS;
  protected readonly expanded = signal<readonly string[]>([]);
  protected readonly rows = computed(() => this.withOpenChildren(PERMISSION_CATALOGUE));

  protected toggleExpand({ id }: PermissionNode): void {
    // Builds a new array because a signal ignores the same reference. Closing a parent keeps the
    // ids of its open children, so they are open again when it is.
    this.expanded.update((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]));
  }

  /** A node always has one mode, so unticking its box only sets that mode again. */
  protected choose(box: HTMLInputElement, node: PermissionNode, mode: PermissionMode): void {
    // The click has already unticked the box in the DOM, and an unchanged mode gives the binding
    // nothing to write back.
    box.checked = true;
    this.store.setMode(node, mode);
  }

  /**
   * Goes into a node's children only while that node is open, so parents come directly before
   * their children.
   */
  private withOpenChildren(nodes: readonly PermissionNode[]): PermissionNode[] {
    return nodes.flatMap((node) =>
      this.expanded().includes(node.id) ? [node, ...this.withOpenChildren(node.children)] : [node],
    );
  }
}
