import { Component } from '@angular/core';
import { RouterLink } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';

@Component({
  selector: 'app-pos-settings',
  imports: [UI_KIT, RouterLink],
  templateUrl: './pos-settings-page.html',
  styles: 'p { max-width: 80ch; line-height: 1.7; }',
  host: { class: 'om-page om-page--narrow' },
})
export class PosSettingsPage {}
