/*
 * Supplies the property panel with the selected object, its name and the choices for position and
 * alignment. The object comes in as an input and is not edited here; changes go to the shared
 * store, which checks them against the label and passes a new object back down.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { LabelField } from '#common/labels/layout';
import { UI_KIT } from '#screens/shared/ui-kit';
import { ALIGNMENTS, optionsOf } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { BarcodeProperties } from './barcode-properties';
import { LabelDesignerStore } from './label-designer-store';
import { fieldLabel } from './label-objects';
import { PriceProperties } from './price-properties';
import { TextProperties } from './text-properties';

/** The properties of the selected object. Every entry goes to the layout at once. */
@Component({
  selector: 'app-object-properties',
  imports: [UI_KIT, FORM_CONTROLS, BarcodeProperties, PriceProperties, TextProperties],
  templateUrl: './object-properties.html',
  styles: `
    :host {
      display: grid;
      grid-template: minmax(0, 1fr) / minmax(0, 1fr);
      overflow-wrap: anywhere;
    }
    .nudge {
      flex: 1;
      min-width: 0;
      padding: 0;
    }
  `,
})
export class ObjectProperties {
  readonly field = input.required<LabelField>();

  protected readonly store = inject(LabelDesignerStore);
  /**
   * Computed, so the name of a static text follows its value while it is being typed.
   */
  protected readonly name = computed(() => fieldLabel(this.field()));
  protected readonly alignments = ALIGNMENTS;
  protected readonly verticalAlignments = optionsOf(['TOP', 'Top'], ['MIDDLE', 'Middle'], ['BOTTOM', 'Bottom']);
  /**
   * The codes are what the layout stores; "N" is also the default for new and incomplete objects.
   */
  protected readonly rotations = optionsOf(['N', '0°'], ['R', '90°'], ['I', '180°'], ['B', '270°']);

  /**
   * The pairs suit the store's nudgeSelected. Moving up is dy -1 because y counts down from the
   * top edge, and a step that would leave the label is refused there.
   */
  protected readonly nudges = [
    { arrow: '↑', name: 'Move up one dot', dx: 0, dy: -1 },
    { arrow: '←', name: 'Move left one dot', dx: -1, dy: 0 },
    { arrow: '↓', name: 'Move down one dot', dx: 0, dy: 1 },
    { arrow: '→', name: 'Move right one dot', dx: 1, dy: 0 },
  ];
}
