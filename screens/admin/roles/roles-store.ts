/*
 * Holds the role list, the one role that is being edited and the saving of it. Opening a role sets
 * two things together: the draft signal, which edits replace with new objects, and an
 * `OpenedRole`, which remembers the starting values. A save reads the roles again, puts only the
 * user's changes over the stored role and then reopens the result. Permission edits pass through
 * one method that leaves the administrator alone.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { ADMIN_ROLE_CODE, normalizedRoleCode, type PermissionMode } from '#common/staff/access-codes';
import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { AccessService } from '#screens/shared/access/access-service';
import { PERMISSION_NODES, type PermissionNode } from '#common/staff/permission-catalogue';
import { MessageBoxes } from '#screens/shared/dialogs/message-boxes';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { displayedMode, everyNodeAt, toLegacy, withCascade, withoutMode } from './permission-map';
import { draftOf, OpenedRole, type RoleDraft } from './role-draft';

/**
 * Also the mark for "nothing opened yet": `load` compares by reference, so this very object must
 * not be used for a new role.
 */
const EMPTY_DRAFT: RoleDraft = { name: '', code: '', description: '', system: false, permissions: {} };
const SAVE_FAILED = 'Unable to save role.';

@Injectable()
export class RolesStore {
  private readonly access = inject(AccessService);
  private readonly boxes = inject(MessageBoxes);
  private opened = new OpenedRole(EMPTY_DRAFT);
  private isUnread = false;

  readonly feedback = new Feedback();
  readonly saving = new Busy();
  readonly roleDraft = signal(EMPTY_DRAFT);
  readonly roles = this.access.roles;
  /** The administrator may do everything, and that cannot be changed. */
  readonly isAdministrator = computed(() => this.roleDraft().code === ADMIN_ROLE_CODE);

  constructor() {
    readOnceConnected(
      () => this.isUnread,
      () => this.load(),
    );
  }

  async load(): Promise<void> {
    // A failed load sets `isUnread`, the condition that the constructor hands to
    // `readOnceConnected` along with this method.
    this.isUnread = !(await this.feedback.attempt('Unable to load roles.', () => this.access.loadRoles()));
    const firstRole = this.roles().at(0);
    // Opens the first role only while no draft has been opened, so a later load does not discard
    // edits.
    if (firstRole && this.roleDraft() === EMPTY_DRAFT) {
      this.editRole(firstRole);
    }
  }

  newRole(): void {
    // A copy, so that a `load` that finishes later does not take the new role for the untouched
    // start and replace it.
    this.openDraft({ ...EMPTY_DRAFT });
    this.feedback.success.set('');
  }

  editRole(role: AccessRole): void {
    this.openDraft(draftOf(role));
  }

  /**
   * Compares references: after any patch the draft counts as unsaved, even if the old text is
   * typed back.
   */
  isUnsaved(): boolean {
    return this.roleDraft() !== this.opened.draft;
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
    // Counts the modes as shown, inherited ones included, unlike `countMode`.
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
    // Ticking gives every node an own entry in this mode. Unticking moves only the nodes shown at
    // this mode, for example from WRITE to READ, and writes the shown modes of the others as
    // entries.
    this.changeMap((map) => (ticked ? { ...map, ...everyNodeAt(mode) } : withoutMode(map, mode)));
  }

  resetAllPermissions(): void {
    this.changeMap(() => everyNodeAt('HIDE'));
    this.feedback.clear();
  }

  async saveRole(): Promise<void> {
    // Taken before any waiting, since `opened` is replaced when another role is opened meanwhile.
    const { opened } = this;
    if (!this.roleDraft().name.trim()) {
      return;
    }
    await this.saving.run(() =>
      this.feedback.attempt(SAVE_FAILED, async () => {
        const saved = await this.send(this.roleDraft(), opened);
        this.feedback.succeed('Role permissions saved.');
        // Reopens the saved role only if the user is still on it; otherwise the draft begun in the
        // meantime would be lost.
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
    this.opened = new OpenedRole(draft);
    this.roleDraft.set(draft);
  }

  private async send(draft: RoleDraft, opened: OpenedRole): Promise<AccessRole> {
    // An empty code is made from the name: 'Floor & Stock' gives 'FLOOR_STOCK'.
    const typed = { ...draft, code: normalizedRoleCode(draft.code.trim() || draft.name) };
    await this.access.loadRoles();
    // A stored role is found by id. A new one is looked up by the code an earlier try has sent, so
    // a retry after a lost answer meets the role already stored.
    const stored = this.roles().find(({ id, code }) => (draft.id ? id === draft.id : code === opened.sentCode));
    if (draft.id && !stored) {
      throw new Error('This role was deleted elsewhere.');
    }
    // A code that another role already uses is not remembered, or the next try would take that
    // role for this one.
    if (!stored && !this.roles().some(({ code }) => code === typed.code)) {
      opened.sentCode = typed.code;
    }
    const { system, ...role } = opened.rebased(stored && draftOf(stored), typed);
    // The lists are worked out from the merged map, so they agree with it.
    return this.access.saveRole({ ...role, ...toLegacy(role.permissions) });
  }

  private changeMap(change: (map: PermissionMap) => PermissionMap): void {
    if (!this.isAdministrator()) {
      this.patchRole({ permissions: change(this.roleDraft().permissions) });
    }
  }
}
