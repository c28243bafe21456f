export type NodeKind = 'group' | 'product' | 'batch' | 'serial' | 'variant' | 'size' | 'item';

export interface Identified {
  id: string;
}

/** How one level of a tree groups its labels. A group is named after its first label. */
export interface TreeLevel<Row> {
  kind: NodeKind;
  /** The level's part of a node's key, when it is not the kind. */
  name?: string;
  keyOf(row: Row): string;
  labelOf(row: Row): string;
  /** Without it the groups keep the order in which they first occur. */
  compare?(left: Row, right: Row): number;
}

export interface TreeRow<Row> {
  node: LabelNode<Row>;
  depth: number;
  expanded: boolean;
}

/** A group of labels. Its children are worked out when first asked for: most branches of a long queue stay shut. */
export class LabelNode<Row> {
  readonly rows: Row[];
  private built: LabelNode<Row>[] | undefined;

  constructor(
    readonly key: string,
    readonly first: Row,
    private readonly level: TreeLevel<Row>,
    private readonly levelsBelow: readonly TreeLevel<Row>[],
  ) {
    this.rows = [first];
  }

  get kind(): NodeKind {
    return this.level.kind;
  }

  get label(): string {
    return this.level.labelOf(this.first);
  }

  get isBranch(): boolean {
    return this.levelsBelow.length > 0;
  }

  get children(): LabelNode<Row>[] {
    return (this.built ??= buildTree(this.rows, this.levelsBelow, this.key));
  }
}

export function buildTree<Row>(
  rows: readonly Row[],
  [level, ...levelsBelow]: readonly TreeLevel<Row>[],
  parentKey = 'root',
): LabelNode<Row>[] {
  if (!level) {
    return [];
  }
  const nodes = new Map<string, LabelNode<Row>>();
  for (const row of rows) {
    const group = level.keyOf(row);
    const node = nodes.get(group);
    if (node) {
      node.rows.push(row);
    } else {
      const key = `${parentKey}:${level.name ?? level.kind}:${encodeURIComponent(group)}`;
      nodes.set(group, new LabelNode(key, row, level, levelsBelow));
    }
  }
  return [...nodes.values()].sort((left, right) => level.compare?.(left.first, right.first) ?? 0);
}

/** Depth first, without the children of collapsed nodes. */
export function visibleRows<Row>(nodes: readonly LabelNode<Row>[], expandedKeys: ReadonlySet<string>): TreeRow<Row>[] {
  const rows: TreeRow<Row>[] = [];
  const visit = (node: LabelNode<Row>, depth: number) => {
    const expanded = node.isBranch && expandedKeys.has(node.key);
    rows.push({ node, depth, expanded });
    if (expanded) {
      node.children.forEach((child) => visit(child, depth + 1));
    }
  };
  nodes.forEach((node) => visit(node, 0));
  return rows;
}

export function branchKeys<Row>(nodes: readonly LabelNode<Row>[]): string[] {
  return nodes.flatMap((node) => (node.isBranch ? [node.key, ...branchKeys(node.children)] : []));
}

export function findNode<Row>(nodes: readonly LabelNode<Row>[], key: string): LabelNode<Row> | undefined {
  const node = nodes.find((candidate) => `${key}:`.startsWith(`${candidate.key}:`));
  return !node || node.key === key ? node : findNode(node.children, key);
}
