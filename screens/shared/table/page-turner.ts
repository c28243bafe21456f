import { Component, input } from '@angular/core';
import { IconButton } from '../ui/icon-button';
import type { Paging } from './paging';

/** The buttons that turn the pages of a list. Its content stands between those that go back and those that go on. */
@Component({
  selector: 'app-page-turner',
  imports: [IconButton],
  templateUrl: './page-turner.html',
  host: { class: 'om-row om-gap-1' },
})
export class PageTurner<Row> {
  readonly paging = input.required<Paging<Row>>();
}
