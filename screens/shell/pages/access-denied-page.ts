import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import { UI_KIT } from '#screens/shared/ui-kit';

@Component({
  selector: 'app-access-denied-page',
  imports: [UI_KIT],
  template: `
    <app-empty-state
      class="om-card"
      icon="lock"
      heading="Access restricted"
      description="Your role does not allow this screen or action."
    >
      <button appButton="primary" icon="arrow-left" (click)="goBack()">Go back</button>
    </app-empty-state>
  `,
  styles: 'app-empty-state { width: min(420px, 100%); }',
  host: { class: 'om-centered' },
})
export class AccessDeniedPage {
  private readonly router = inject(Router);

  protected goBack(): void {
    if (history.length > 1) {
      history.back();
    } else {
      void this.router.navigateByUrl('/dashboard');
    }
  }
}
