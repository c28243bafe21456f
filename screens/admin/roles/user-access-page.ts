/*
 * Hosts the role editor and guards its unsaved changes. The page provides its own `RolesStore`,
 * loads it on creation and asks the same question before leaving the page and before opening
 * another role.
 */
import { Component, inject } from '@angular/core';
import type { AccessRole } from '#common/staff/access-store';
import type { ConfirmsLeave } from '#screens/shared/access/guards';
import { injectLeaveQuestion } from '#screens/shared/state/unsaved-work';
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
export class UserAccessPage implements ConfirmsLeave {
  protected readonly store = inject(RolesStore);

  /**
   * Public for the `ConfirmsLeave` contract. The callback reads the store at the time of asking,
   * not when the page is created.
   */
  readonly confirmLeave = injectLeaveQuestion(() => this.store.isUnsaved());

  constructor() {
    void this.store.load();
  }

  /** Without a role, a new one. */
  protected async edit(role?: AccessRole): Promise<void> {
    // Has to come first, because opening a role replaces the draft at once.
    if (!(await this.confirmLeave())) {
      return;
    }
    if (role) {
      this.store.editRole(role);
    } else {
      this.store.newRole();
    }
  }
}
