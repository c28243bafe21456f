/*
 * Binds the form of one role, with its permission table, to the draft in `RolesStore`, which it
 * injects without providing, so that form and table work on one instance.
 */
import { Component, inject } from '@angular/core';
import { PERMISSION_MODE_COLUMNS } from '#common/staff/permission-catalogue';
import { UI_KIT } from '#screens/shared/ui-kit';
import { PermissionTable } from './permission-table';
import { RolesStore } from './roles-store';

@Component({
  selector: 'app-role-editor',
  imports: [UI_KIT, PermissionTable],
  templateUrl: './role-editor.html',
  styles: '.fields { grid-template-columns: 1fr 1fr 1.4fr; }',
  host: { class: 'om-stack' },
})
export class RoleEditor {
  protected readonly store = inject(RolesStore);
  protected readonly modes = PERMISSION_MODE_COLUMNS;
  /**
   * One tone per `PermissionMode`; a new mode needs an entry here too.
   */
  protected readonly tones = { READ: 'info', WRITE: 'success', DISABLE: 'warning', HIDE: 'neutral' };
}
