import { Component, input } from '@angular/core';
import { RouterLink, RouterLinkActive } from '@angular/router';
import { PageHeader } from '#screens/shared/ui/page-header';

/** The outline of every printing page. Only the content scrolls, so the toolbar and the bottom bar stay in view. */
@Component({
  selector: 'app-printing-page-shell',
  imports: [PageHeader, RouterLink, RouterLinkActive],
  templateUrl: './printing-page-shell.html',
  styleUrl: './printing-page-shell.css',
  // Left on the element, the title would become a tooltip over the whole page.
  host: { '[attr.title]': 'null' },
})
export class PrintingPageShell {
  readonly title = input('');
  readonly description = input('');

  protected readonly tabs = [
    { label: 'Printers', path: '/settings/printing/printers' },
    { label: 'Templates', path: '/settings/printing/templates' },
    { label: 'Calibration', path: '/settings/printing/calibration' },
  ];
}
