import { computed, inject, Injectable, signal } from '@angular/core';
import { ADMIN_ROLE_CODE, normalizedRoleCode, type PermissionMode } from '#common/staff/access-codes';
import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { AccessService } from '#screens/shared/access/access-service';
import { PERMISSION_NODES, type PermissionNode } from '#screens/shared/access/permission-catalogue';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { withChanges, withoutSent } from '#screens/shared/state/changes';
import { Feedback } from '#screens/shared/state/feedback';
import { displayedMode, everyNodeAt, fromLegacy, toLegacy, withCascade, withoutMode } from './permission-map';

interface RoleDraft extends Pick<AccessRole, 'name' | 'code' | 'description' | 'system'> {
  /** Absent for a new role. */
  id?: string;
  permissions: PermissionMap;
}

function draftOf(role: AccessRole): RoleDraft {
  const { id, name, code, description, system } = role;
  return { id, name, code, description, system, permissions: role.permissions ?? fromLegacy(role) };
}

const EMPTY_DRAFT: RoleDraft = { name: '', code: '', description: '', system: false, permissions: {} };
const SAVE_FAILED = 'Unable to save role.';

@Injectable()
export class RolesStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  /** The draft as it was opened, and so another object each time. */
  private opened = EMPTY_DRAFT;
  /** The same, less what a save has sent changed. */
  private untouched: Partial<RoleDraft> = EMPTY_DRAFT;
  private untouchedPermissions: Partial<PermissionMap> = {};
  /** The code of the new role that was sent from this draft. It is stored already if the answer was lost. */
  private sentCode = '';

  readonly feedback = new Feedback();
  readonly saving = new Busy();
  readonly roleDraft = signal(EMPTY_DRAFT);
  readonly roles = this.access.roles;
  /** The administrator may do everything, and that cannot be changed. */
  readonly isAdministrator = computed(() => this.roleDraft().code === ADMIN_ROLE_CODE);

  async load(): Promise<void> {
    await this.feedback.attempt('Unable to load roles.', () => this.access.loadRoles());
    const firstRole = this.roles().at(0);
    if (firstRole && this.roleDraft() === EMPTY_DRAFT) {
      this.editRole(firstRole);
    }
  }

  newRole(): void {
    this.openDraft({ ...EMPTY_DRAFT });
    this.feedback.success.set('');
  }

  editRole(role: AccessRole): void {
    this.openDraft(draftOf(role));
  }

  isUnsaved(): boolean {
    return this.roleDraft() !== this.opened;
  }

  patchRole(changes: Partial<RoleDraft>): void {
    this.roleDraft.update((draft) => ({ ...draft, ...changes }));
  }

  mode(node: PermissionNode): PermissionMode {
    return this.isAdministrator() ? 'WRITE' : displayedMode(this.roleDraft().permissions, node);
  }

  /** Counts the map's own entries, not what the table shows. */
  countMode(mode: PermissionMode): number {
    return Object.values(this.roleDraft().permissions).filter((entry) => entry === mode).length;
  }

  coverage(mode: PermissionMode): 'ALL' | 'SOME' | 'NONE' {
    const count = PERMISSION_NODES.filter((node) => this.mode(node) === mode).length;
    if (count === 0) {
      return 'NONE';
    }
    return count === PERMISSION_NODES.length ? 'ALL' : 'SOME';
  }

  setMode(node: PermissionNode, mode: PermissionMode): void {
    this.changeMap((map) => withCascade(map, node, mode));
  }

  toggleAllMode(mode: PermissionMode, ticked: boolean): void {
    this.changeMap((map) => (ticked ? { ...map, ...everyNodeAt(mode) } : withoutMode(map, mode)));
  }

  resetAllPermissions(): void {
    this.changeMap(() => everyNodeAt('HIDE'));
    this.feedback.clear();
  }

  async saveRole(): Promise<void> {
    const { opened } = this;
    if (!this.roleDraft().name.trim()) {
      return;
    }
    await this.saving.run(() =>
      this.feedback.attempt(SAVE_FAILED, async () => {
        const saved = await this.send(this.roleDraft());
        this.feedback.succeed('Role permissions saved.');
        if (this.opened === opened) {
          this.editRole(saved);
        }
      }),
    );
  }

  async removeRole(): Promise<void> {
    const { id, name } = this.roleDraft();
    if (!id || !(await this.boxes.confirm(`Delete role ${name}?`, { danger: true }))) {
      return;
    }
    try {
      await this.access.deleteRole(id);
      this.newRole();
    } catch (failure) {
      this.feedback.fail(failure, SAVE_FAILED);
    }
  }

  private openDraft(draft: RoleDraft): void {
    this.opened = draft;
    this.untouched = draft;
    this.untouchedPermissions = draft.permissions;
    this.sentCode = '';
    this.roleDraft.set(draft);
  }

  /** Writes only what was changed here, so that a right taken away elsewhere meanwhile does not return. */
  private async send(draft: RoleDraft): Promise<AccessRole> {
    const typedCode = normalizedRoleCode(draft.code.trim() || draft.name);
    const typed = { ...draft, code: typedCode };
    this.untouched = withoutSent(this.untouched, typed);
    this.untouchedPermissions = withoutSent(this.untouchedPermissions, draft.permissions);
    const { opened, untouched, untouchedPermissions } = this;
    await this.access.loadRoles();
    const stored = this.roles().find(({ id, code }) => (draft.id ? id === draft.id : code === this.sentCode));
    if (draft.id && !stored) {
      throw new Error('This role was deleted elsewhere.');
    }
    const isFree = !this.roles().some(({ code }) => code === typedCode);
    if (!stored && isFree && this.opened === opened) {
      this.sentCode = typedCode;
    }
    const present = stored ? draftOf(stored) : draft;
    const { id, name, code, description } = withChanges(present, untouched, typed);
    const permissions = withChanges(present.permissions, untouchedPermissions, draft.permissions);
    return this.access.saveRole({ id, name, code, description, permissions, ...toLegacy(permissions) });
  }

  private changeMap(change: (map: PermissionMap) => PermissionMap): void {
    if (!this.isAdministrator()) {
      this.patchRole({ permissions: change(this.roleDraft().permissions) });
    }
  }
}
