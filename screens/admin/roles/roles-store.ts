import { computed, inject, Injectable, signal } from '@angular/core';
import { ADMIN_ROLE_CODE, normalizedRoleCode, type PermissionMode } from '#common/staff/access-codes';
import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { AccessService } from '#screens/shared/access/access-service';
import { PERMISSION_NODES, type PermissionNode } from '#screens/shared/access/permission-catalogue';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { displayedMode, everyNodeAt, fromLegacy, toLegacy, withCascade, withoutMode } from './permission-map';

interface RoleDraft extends Pick<AccessRole, 'name' | 'code' | 'description' | 'system'> {
  /** Absent for a new role. */
  id?: string;
  permissions: PermissionMap;
}

const EMPTY_DRAFT: RoleDraft = { name: '', code: '', description: '', system: false, permissions: {} };
const SAVE_FAILED = 'Unable to save role.';

@Injectable()
export class RolesStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);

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
    this.roleDraft.set({ ...EMPTY_DRAFT });
    this.feedback.success.set('');
  }

  editRole(role: AccessRole): void {
    const { id, name, code, description, system } = role;
    this.roleDraft.set({ id, name, code, description, system, permissions: role.permissions ?? fromLegacy(role) });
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
    const { id, name, code: typedCode, description, permissions } = this.roleDraft();
    if (!name.trim()) {
      return;
    }
    const code = normalizedRoleCode(typedCode.trim() || name);
    await this.saving.run(() =>
      this.feedback.attempt(SAVE_FAILED, async () => {
        await this.access.saveRole({ id, name, code, description, permissions, ...toLegacy(permissions) });
        this.feedback.succeed('Role permissions saved.');
        const saved = this.roles().find((role) => role.code === code);
        if (saved) {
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

  private changeMap(change: (map: PermissionMap) => PermissionMap): void {
    if (!this.isAdministrator()) {
      this.patchRole({ permissions: change(this.roleDraft().permissions) });
    }
  }
}
