import { Component, input, output } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { injectWriteAccess } from '../frame/write-access';

/** The line of one label or bill template. Its content is the control that opens the designer. */
@Component({
  selector: 'app-template-card',
  imports: [UI_KIT],
  templateUrl: './template-card.html',
  styleUrl: './template-card.css',
  host: { role: 'group', '[attr.aria-label]': 'name()' },
})
export class TemplateCard {
  readonly name = input.required<string>();
  readonly format = input.required<string>();
  readonly detail = input.required<string>();
  readonly supplied = input.required<boolean>();
  readonly isDefault = input.required<boolean>();
  readonly madeDefault = output();
  readonly duplicated = output();
  readonly exported = output();
  readonly deleted = output();

  protected readonly canWrite = injectWriteAccess();
}
