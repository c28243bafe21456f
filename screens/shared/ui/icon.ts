import { Component, input } from '@angular/core';

/** A picture of the icon font, named without its "bi-" prefix. It is decoration: the text beside it carries the meaning. */
@Component({
  selector: 'app-icon',
  template: '',
  styles: ':host { display: inline-flex; flex: none; vertical-align: -0.125em; }',
  host: { 'aria-hidden': 'true', '[class]': '"bi-" + name()' },
})
export class Icon {
  readonly name = input.required<string>();
}
