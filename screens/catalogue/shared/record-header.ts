import { Component, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';

/** The top of a product's or supplier's page. Content marked `beforeTitle` leads the name; the rest are actions. */
@Component({
  selector: 'app-record-header',
  imports: [UI_KIT, RouterLink],
  templateUrl: './record-header.html',
  styleUrl: './record-header.css',
  host: { class: 'om-stack om-gap-3' },
})
export class RecordHeader {
  readonly listLabel = input.required<string>();
  readonly listRoute = input.required<string>();
  readonly crumb = input.required<string>();
  /** Without a heading only the breadcrumb shows. */
  readonly heading = input<string>();
  readonly code = input<string>();
  readonly active = input<boolean>();
  readonly facts = input<readonly string[]>([]);
}
