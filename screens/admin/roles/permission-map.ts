import type { PermissionMode } from '#common/staff/access-codes';
import type { AccessRole, PermissionMap } from '#common/staff/access-store';
import { descendantsOf, PERMISSION_NODES, type PermissionNode } from '#common/staff/permission-catalogue';

type Grants = Pick<AccessRole, 'modules' | 'actions'>;

/** Where the nodes of a mode go when its header box is unticked. */
const FALLBACK_MODES: Record<PermissionMode, PermissionMode> = {
  WRITE: 'READ',
  READ: 'HIDE',
  DISABLE: 'READ',
  HIDE: 'READ',
};

const PARENT_IDS = new Map(PERMISSION_NODES.flatMap(({ id, children }) => children.map((child) => [child.id, id])));

function mapOf(modeOf: (node: PermissionNode) => PermissionMode, nodes = PERMISSION_NODES): PermissionMap {
  return Object.fromEntries(nodes.map((node) => [node.id, modeOf(node)]));
}

/** What the editor shows. Unlike the permission checks, it looks no further than the direct parent. */
export function displayedMode(map: PermissionMap, node: PermissionNode): PermissionMode {
  return map[node.id] ?? inheritedMode(map, node) ?? 'HIDE';
}

function inheritedMode(map: PermissionMap, { id }: PermissionNode): PermissionMode | undefined {
  const parentId = PARENT_IDS.get(id);
  return parentId ? map[parentId] : undefined;
}

export function everyNodeAt(mode: PermissionMode): PermissionMap {
  return mapOf(() => mode);
}

export function withCascade(map: PermissionMap, node: PermissionNode, mode: PermissionMode): PermissionMap {
  return { ...map, ...mapOf(() => mode, [node, ...descendantsOf(node)]) };
}

export function withoutMode(map: PermissionMap, mode: PermissionMode): PermissionMap {
  const entries = mapOf((node) => {
    const shown = displayedMode(map, node);
    return shown === mode ? FALLBACK_MODES[mode] : shown;
  });
  return { ...map, ...entries };
}

/** What a role with only its lists of modules and actions may do, as a map. */
export function fromLegacy({ modules, actions }: Grants): PermissionMap {
  return mapOf(({ module, action }) => {
    if (action && actions.includes(action)) {
      return 'WRITE';
    }
    if (!modules.includes(module)) {
      return 'HIDE';
    }
    return action ? 'READ' : 'WRITE';
  });
}

/** The lists that go with a map. Only a node's own entry counts. */
export function toLegacy(map: PermissionMap): Grants {
  const shownModules = PERMISSION_NODES.filter(({ id, level }) => level === 'MODULE' && (map[id] ?? 'HIDE') !== 'HIDE');
  return {
    modules: shownModules.map(({ module }) => module),
    actions: PERMISSION_NODES.flatMap(({ id, action }) => (action && map[id] === 'WRITE' ? [action] : [])),
  };
}
