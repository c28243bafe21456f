/*
 * Shows the structure lines and moves the user between their cells by keyboard. The injected store
 * holds the lines and the open edit, while this component adds what needs the page: scrolling and
 * focus. A key first ends the edit, then its target line is scrolled to, and only then does the
 * next cell open or the same cell get focus.
 */
import { Component, ElementRef, inject, viewChild } from '@angular/core';
import { FigurePipe } from '#screens/shared/format/amount-pipes';
import { VirtualTable } from '#screens/shared/table/virtual-table';
import { UI_KIT } from '#screens/shared/ui-kit';
import { injectAfterRender } from '#screens/shared/ui/focus';
import type { ValueField } from '../../draft/variant-values';
import { MappingStore } from '../mapping/mapping-store';
import { ReviewStore } from '../review-store';
import { type Cell, StructureTableStore } from './structure-table-store';

const COLUMNS: { field: ValueField; heading: string; label: string; unit: string }[] = [
  { field: 'quantity', heading: 'Qty', label: 'Quantity', unit: '' },
  { field: 'purchasePrice', heading: 'Purchase Price', label: 'Purchase price', unit: '' },
  { field: 'marginPercent', heading: 'Margin', label: 'Margin', unit: '%' },
  { field: 'sellingPrice', heading: 'Selling Price', label: 'Selling price', unit: '' },
];

@Component({
  selector: 'app-structure-table',
  imports: [UI_KIT, FigurePipe],
  templateUrl: './structure-table.html',
  styleUrl: './structure-table.css',
  host: { class: 'om-stack om-gap-0' },
})
export class StructureTable {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly table = viewChild.required(VirtualTable);
  private readonly afterRender = injectAfterRender();

  protected readonly store = inject(StructureTableStore);
  protected readonly review = inject(ReviewStore);
  protected readonly mapping = inject(MappingStore);
  protected readonly columns = COLUMNS;

  scrollToEnd(): void {
    // The length is read inside the callback, so lines added just before the call are counted.
    this.afterRender(() => this.table().scrollToIndex(this.store.structureTableLines().length - 1));
  }

  /** A price of variants that differ is "Mixed", except in a cell that will be editable once the row is mapped. */
  protected showsMixed({ line, field }: Cell): boolean {
    // On a line that is not editable, a mixed purchase price answers false, while a mixed selling
    // price answers true when the store leaves that field out of its editable ones.
    return line.mixedFields.includes(field) && (line.editable || !this.store.structureTableFields.includes(field));
  }

  protected handleStructureCellKeydown(event: KeyboardEvent, cell: Cell): void {
    if (!['Enter', 'Escape', 'Tab'].includes(event.key)) {
      return;
    }
    // The browser would otherwise move the focus itself on Tab, and outer key handlers would act
    // on the same Enter or Escape.
    event.preventDefault();
    event.stopPropagation();
    // Escape drops the typed value. Enter and Tab commit it, and a refusal ends the handling here,
    // so the cell stays open with its message.
    if (event.key === 'Escape') {
      this.store.cancelStructureCellEdit();
    } else if (!this.store.commitStructureCellEdit()) {
      return;
    }
    const next = event.key === 'Tab' ? this.store.neighbourOf(cell, event.shiftKey ? -1 : 1) : undefined;
    // Looked up after the commit, which may have rebuilt the lines. Enter, Escape and a Tab past
    // the last cell have no next cell and stay on this one.
    const index = this.store.structureTableLines().findIndex(({ key }) => key === (next ?? cell).line.key);
    this.table().scrollToIndex(index);
    if (next) {
      this.store.beginStructureCellEdit(next);
    } else {
      this.afterRender(() => this.host.querySelector<HTMLElement>(`[data-cell="${index} ${cell.field}"]`)?.focus());
    }
  }
}
