import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { OpenedValues } from '#screens/shared/state/opened-values';
import { fromLegacy } from './permission-map';

export interface RoleDraft extends Pick<AccessRole, 'name' | 'code' | 'description' | 'system'> {
  /** Absent for a new role. */
  id?: string;
  permissions: PermissionMap;
}

export function draftOf(role: AccessRole): RoleDraft {
  const { id, name, code, description, system } = role;
  return { id, name, code, description, system, permissions: role.permissions ?? fromLegacy(role) };
}

/** A role as the editor opened it. */
export class OpenedRole {
  /** The code that the save of a new role has sent. If its answer was lost, the role can be stored under that code. */
  sentCode = '';

  private readonly fields: OpenedValues<RoleDraft>;
  private readonly permissions: OpenedValues<PermissionMap>;

  constructor(readonly draft: RoleDraft) {
    this.fields = new OpenedValues(draft);
    this.permissions = new OpenedValues(draft.permissions);
  }

  /** The role as it is now, with only what was changed here, so that a right taken away elsewhere does not return. */
  rebased(present: RoleDraft | undefined, edited: RoleDraft): RoleDraft {
    return {
      ...this.fields.takeChangesOver(present, edited),
      permissions: this.permissions.takeChangesOver(present?.permissions, edited.permissions),
    };
  }
}
