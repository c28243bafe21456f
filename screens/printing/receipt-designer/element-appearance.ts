/*
 * Supplies the choices and derived flags for editing the look of the element selected in the
 * designer store. The flags and the output text are computed from the store, so they follow a new
 * selection, style or preview without further calls.
 */
import { Component, computed, inject } from '@angular/core';
import { Segmented } from '#screens/shared/ui/segmented';
import { ALIGNMENTS, optionsOf } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { physicalOutput } from './physical-output';
import { ReceiptDesignerStore } from './receipt-designer-store';

/**
 * Shared with the barcode properties, so both offer the same weights.
 */
export const WEIGHTS = optionsOf(['NORMAL', 'Regular'], ['BOLD', 'Bold']);

/** The image settings of the logo, or the typography of any other element. */
@Component({
  selector: 'app-element-appearance',
  imports: [FORM_CONTROLS, Segmented],
  templateUrl: './element-appearance.html',
  styles: 'app-segmented { width: 100%; }',
})
export class ElementAppearance {
  protected readonly store = inject(ReceiptDesignerStore);
  protected readonly alignments = ALIGNMENTS;
  protected readonly weights = WEIGHTS;
  protected readonly fits = optionsOf(['CONTAIN', 'Contain'], ['COVER', 'Cover'], ['STRETCH', 'Stretch']);
  protected readonly isLogo = computed(() => this.store.selectedElement() === 'shopLogo');
  protected readonly isBlock = computed(() =>
    ['address', 'policyText', 'footer'].includes(this.store.selectedElement()),
  );
  /**
   * The preview is null until one has been rendered; physicalOutput then works from the style
   * alone.
   */
  protected readonly output = computed(() =>
    physicalOutput(this.store.selectedElement(), this.store.style(), this.store.preview()),
  );
}
