/*
 * Supplies the text settings of the selected object with their choices and with the store that
 * takes the edits. The object itself is an input and is replaced, not changed, by an edit.
 */
import { Component, inject, input } from '@angular/core';
import { FIELD_CHOICES, type LabelField } from '#common/labels/layout';
import { optionsOf } from '../controls/edits';
import { FORM_CONTROLS } from '../controls/form-controls';
import { LabelDesignerStore } from './label-designer-store';

@Component({ selector: 'app-text-properties', imports: [FORM_CONTROLS], templateUrl: './text-properties.html' })
export class TextProperties {
  readonly field = input.required<LabelField>();

  protected readonly store = inject(LabelDesignerStore);
  protected readonly overflows = optionsOf(['END', 'Trim at max'], ['NONE', 'Do not trim']);
  protected readonly cases = optionsOf(['NONE', 'As entered'], ['UPPERCASE', 'UPPERCASE'], ['LOWERCASE', 'lowercase']);
  /**
   * Built from the shared list, so a font added there appears here too. "0" reads "Scalable 0",
   * and a font "A" would read "Font A".
   */
  protected readonly fonts = FIELD_CHOICES.fontName.map((value) => ({
    value,
    label: value === '0' ? 'Scalable 0' : `Font ${value}`,
  }));
}
