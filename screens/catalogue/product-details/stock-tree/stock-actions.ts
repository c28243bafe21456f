import { Component, computed, inject, input } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { CatalogueRights } from '../../shared/catalogue-rights';
import { StockCorrections, type StockTarget } from './stock-corrections';

const LABELS = {
  MODEL: { add: 'Add color / size', edit: 'Edit model rows', delete: 'Delete available stock in this model' },
  COLOR: { add: 'Add size', edit: 'Edit this color', delete: 'Delete available stock in this color' },
  SIZE: { add: 'Add stock', edit: 'Edit size', delete: 'Delete available stock in this size' },
};

/** The three corrections of a model, color or size. */
@Component({
  selector: 'app-stock-actions',
  imports: [UI_KIT],
  template: `
    <button
      appIconButton="plus-lg"
      size="sm"
      [label]="labels().add"
      [disabled]="!rights.manageProducts()"
      (click)="corrections.beginHierarchyAdd(target())"
    ></button>
    <button
      appIconButton="pencil"
      size="sm"
      [label]="labels().edit"
      [disabled]="!rights.manageProducts()"
      (click)="corrections.beginHierarchyEdit(target())"
    ></button>
    <button
      appIconButton="trash"
      size="sm"
      tone="danger"
      [label]="labels().delete"
      [disabled]="!rights.deleteProducts() || corrections.saving.active()"
      (click)="corrections.confirmDeleteItems(target())"
    ></button>
  `,
  styles: ':host { display: inline-flex; gap: 2px; }',
})
export class StockActions {
  readonly target = input.required<StockTarget>();

  protected readonly corrections = inject(StockCorrections);
  protected readonly rights = inject(CatalogueRights);
  protected readonly labels = computed(() => LABELS[this.target().scope]);
}
