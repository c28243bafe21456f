function isContainer(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

function memberOf(container: unknown, name: string): unknown {
  return isContainer(container) ? Reflect.get(container, name) : undefined;
}

export function valueAt(record: unknown, path: string | undefined): unknown {
  return path ? path.split('.').reduce(memberOf, record) : undefined;
}

/** A copy of the record with the value written at the path. Every record on the way is copied or made. */
export function withValueAt<Row extends object>(record: Row, path: string, value: unknown): Row {
  const [name = '', ...rest] = path.split('.');
  const inner = memberOf(record, name);
  const member = rest.length === 0 ? value : withValueAt(isContainer(inner) ? inner : {}, rest.join('.'), value);
  return Object.assign(Array.isArray(record) ? [] : {}, record, { [name]: member });
}
