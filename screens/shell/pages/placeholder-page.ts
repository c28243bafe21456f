import { Component, inject } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { LayoutPreferenceService } from '#screens/shared/session/layout-preference-service';
import { UI_KIT } from '#screens/shared/ui-kit';

/** Stands for a module that has no screen of its own yet. */
@Component({
  selector: 'app-placeholder-page',
  imports: [UI_KIT],
  template: `
    <app-page-header eyebrow="Ormida ERP" [heading]="data.title" [subheading]="data.description">
      <button appButton="primary" icon="plus-lg">New {{ data.title }}</button>
    </app-page-header>
    <app-empty-state
      class="om-card om-fill"
      description="The application shell is ready. This module will be implemented in the next development milestones."
      [icon]="data.icon"
      [heading]="data.title + ' module'"
    />
  `,
  host: { class: 'om-page om-page--fill' },
})
export class PlaceholderPage {
  protected readonly data = inject(ActivatedRoute).snapshot.data;

  constructor() {
    inject(LayoutPreferenceService).setLayoutMode(this.data.layoutMode ?? 'STANDARD');
  }
}
