import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { withChanges, withoutSent } from '#screens/shared/state/changes';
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
  /** The code under which a new role was sent. It is stored already if the answer was lost. */
  sentCode = '';

  private fields: Partial<RoleDraft>;
  private permissions: Partial<PermissionMap>;

  constructor(readonly draft: RoleDraft) {
    this.fields = draft;
    this.permissions = draft.permissions;
  }

  /** Call it as a save begins. */
  markSent(sent: RoleDraft): void {
    this.fields = withoutSent(this.fields, sent);
    this.permissions = withoutSent(this.permissions, sent.permissions);
  }

  /** The role as it is now, with only what was changed here, so that a right taken away elsewhere does not return. */
  rebased(present: RoleDraft, edited: RoleDraft): RoleDraft {
    return {
      ...withChanges(present, this.fields, edited),
      permissions: withChanges(present.permissions, this.permissions, edited.permissions),
    };
  }
}
