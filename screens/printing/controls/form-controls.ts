import { ChoiceBox } from './choice-box';
import { FormSection } from './form-section';
import { NumberBox } from './number-box';
import { TextBox } from './text-box';
import { TickBox } from './tick-box';

/** The controls of the printing forms, for a component's `imports`. */
export const FORM_CONTROLS = [ChoiceBox, FormSection, NumberBox, TextBox, TickBox] as const;

/**
 * The template compiler imports the members of `FORM_CONTROLS` from this file by name.
 * @public
 */
export { ChoiceBox, FormSection, NumberBox, TextBox, TickBox };
