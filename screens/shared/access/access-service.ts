import { computed, inject, Injectable, signal } from '@angular/core';
import { type ActionCode, type ModuleCode, moduleSlug, type PermissionMode } from '#common/staff/access-codes';
import type { AccessRole, AccessStore, RoleInput } from '#common/staff/access-store';
import { desktopBridge, requireGroup } from '../clients/desktop-bridge';
import { EmployeeSessionStore } from '../session/employee-session-store';
import { MODULE_ROUTES, moduleForRoute } from './module-routes';
import { actionForPermissionId, parentScreenId } from '#common/staff/permission-catalogue';
import { routeAccessMap } from './route-access-map';

const MISSING_BRIDGE = 'Access-control API is unavailable.';
/** The other modules come after these. */
const LANDING_ROUTES = [
  '/dashboard',
  '/pos',
  '/products',
  '/inventory',
  '/sales',
  '/purchases',
  '/suppliers',
  '/employees',
  '/reports',
  '/settings',
];

/** What the signed-in person may see and do. Without an active role everything is allowed. */
@Injectable({ providedIn: 'root' })
export class AccessService {
  private readonly sessions = inject(EmployeeSessionStore);
  private readonly loaded = signal<AccessStore | null>(null);
  private readonly shopRoles = signal<AccessRole[]>([]);

  readonly store = this.loaded.asReadonly();
  readonly activeUser = computed(() => this.store()?.users.find(({ id }) => id === this.store()?.activeUserId) ?? null);
  readonly activeRole = computed(() => this.store()?.roles.find(({ id }) => id === this.activeUser()?.roleId) ?? null);
  /** Those that employees can be given, as of the last `loadRoles`. */
  readonly roles = this.shopRoles.asReadonly();
  /** For the settings pages that have no permission of their own. */
  readonly canChangeSettings = computed(() => this.canFeature('module.settings', 'SETTINGS', true));

  readonly moduleForRoute = moduleForRoute;

  /** The core has one active user for all its windows. A window never takes over the rights of another person. */
  async load(force = false): Promise<AccessStore | null> {
    if (this.store() && !force) {
      return this.store();
    }
    const store = await desktopBridge()?.accessControl.get();
    if (!store) {
      return null;
    }
    if (!this.sessions.claim(store.activeUserId)) {
      this.sessions.expel();
      return null;
    }
    this.loaded.set(store);
    return store;
  }

  effectivePermission(id: string, module: ModuleCode): PermissionMode | null {
    const role = this.activeRole();
    if (!role) {
      return null;
    }
    const byListing = role.modules.includes(module) ? 'WRITE' : 'HIDE';
    return this.entry(id) ?? this.entry(parentScreenId(id)) ?? this.moduleEntry(module) ?? byListing;
  }

  /** Serves for a screen id too. */
  canFeature(id: string, module: ModuleCode, write = false): boolean {
    const mode = this.effectivePermission(id, module);
    return mode === null || mode === 'WRITE' || (mode === 'READ' && !write);
  }

  canModule(module: ModuleCode): boolean {
    const role = this.activeRole();
    const entry = this.moduleEntry(module);
    return !role || (entry ? entry !== 'HIDE' : role.modules.includes(module));
  }

  moduleDisabled(module: ModuleCode): boolean {
    return this.moduleEntry(module) === 'DISABLE';
  }

  /** Decided by the action's own feature entry, else by the role's list: never by the screen or the module. */
  canAction(action: ActionCode): boolean {
    const role = this.activeRole();
    if (!role) {
      return true;
    }
    const entry = Object.entries(role.permissions ?? {}).find(
      ([id]) => id.startsWith('feature.') && actionForPermissionId(id) === action,
    );
    return entry ? entry[1] === 'WRITE' : role.actions.includes(action);
  }

  /** Whether the route guard would admit an address. */
  canOpen(address: string): boolean {
    const access = routeAccessMap(address);
    if (!access) {
      return true;
    }
    const { module, screen, feature, write } = access;
    return (
      this.canUseModule(module) &&
      (!screen || this.canFeature(screen, module)) &&
      (!feature || this.canFeature(feature, module, write))
    );
  }

  firstAllowedRoute(preferred = ''): string {
    const allowed = [preferred, ...LANDING_ROUTES, ...Object.values(MODULE_ROUTES)].find((address) => {
      const module = moduleForRoute(address);
      return module && this.canUseModule(module);
    });
    return allowed ?? '/access-denied';
  }

  /** Reads the signed-in person's rights again too. An Additional System needs its Main / Host for this. */
  async loadRoles(): Promise<void> {
    await this.load(true);
    this.shopRoles.set(await requireGroup('accessControl', MISSING_BRIDGE).shopRoles());
  }

  async saveRole(input: RoleInput): Promise<AccessRole> {
    const role = await requireGroup('accessControl', MISSING_BRIDGE).saveRole(input);
    await this.loadRoles();
    return role;
  }

  async deleteRole(id: string): Promise<void> {
    await requireGroup('accessControl', MISSING_BRIDGE).deleteRole(id);
    await this.loadRoles();
  }

  logout(): void {
    this.sessions.clear();
    this.loaded.set(null);
  }

  private canUseModule(module: ModuleCode): boolean {
    return this.canModule(module) && !this.moduleDisabled(module);
  }

  private moduleEntry(module: ModuleCode): PermissionMode | undefined {
    return this.entry(`module.${moduleSlug(module)}`);
  }

  /** The sessions of shop users carry their ids in lower case. */
  private entry(id: string | undefined): PermissionMode | undefined {
    const permissions = this.activeRole()?.permissions;
    if (!id || !permissions) {
      return undefined;
    }
    return permissions[id] ?? Object.entries(permissions).find(([key]) => key.toLowerCase() === id.toLowerCase())?.[1];
  }
}
