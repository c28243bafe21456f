import { Component, inject } from '@angular/core';
import { UI_KIT } from '#screens/shared/ui-kit';
import { RoleEditor } from './role-editor';
import { RolesStore } from './roles-store';

@Component({
  selector: 'app-user-access-page',
  imports: [UI_KIT, RoleEditor],
  providers: [RolesStore],
  templateUrl: './user-access-page.html',
  styleUrl: './user-access-page.css',
  host: { class: 'om-page om-page--fill' },
})
export class UserAccessPage {
  protected readonly store = inject(RolesStore);

  constructor() {
    void this.store.load();
  }
}
