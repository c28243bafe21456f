/*
 * Hands the variants template the shared ProductFormStore and the VariantEditor within it, so the
 * chips and the table work on the same rows that the form holds.
 */
import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ChipField } from './chip-field';
import { ProductFormStore } from './product-form-store';
import { VariantTable } from './variant-table';

@Component({
  selector: 'app-variants-section',
  imports: [UI_KIT, ChipField, VariantTable],
  templateUrl: './variants-section.html',
  styleUrl: './variants-section.css',
})
export class VariantsSection {
  protected readonly store = inject(ProductFormStore);
  protected readonly variants = this.store.variants;
}
