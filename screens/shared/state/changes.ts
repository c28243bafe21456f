/** What the user changed in a form since it opened. */
export function changesSince<Values extends object>(opened: Values, edited: Values): Partial<Values> {
  const changes: Partial<Values> = {};
  for (const name in edited) {
    if (edited[name] !== opened[name]) {
      changes[name] = edited[name];
    }
  }
  return changes;
}

export function isChanged<Values extends object>(opened: Values, edited: Values): boolean {
  return Object.keys(changesSince(opened, edited)).length > 0;
}

/** The record as it is now, with only what the user changed: someone else may have changed the rest meanwhile. */
export function withChanges<Values extends object>(present: Values, opened: Values, edited: Values): Values {
  return { ...present, ...changesSince(opened, edited) };
}

/**
 * The same for a list: without the entries that the user removed, and with those that the user added or changed. What
 * was removed elsewhere goes, unless the user has changed it.
 */
export function withListChanges<Entry extends object>(
  present: readonly Entry[],
  opened: readonly Entry[],
  edited: readonly Entry[],
  keyOf: (entry: Entry) => string,
): Entry[] {
  const byKey = (entries: readonly Entry[]) => new Map(entries.map((entry) => [keyOf(entry), entry]));
  const [presentByKey, openedByKey, editedByKey] = [byKey(present), byKey(opened), byKey(edited)];
  const kept = present.flatMap((entry) => {
    const before = openedByKey.get(keyOf(entry));
    const after = editedByKey.get(keyOf(entry));
    if (!after) {
      return before ? [] : [entry];
    }
    return [before ? withChanges(entry, before, after) : after];
  });
  const added = edited.filter((entry) => {
    const before = openedByKey.get(keyOf(entry));
    return !presentByKey.has(keyOf(entry)) && (!before || isChanged(before, entry));
  });
  return [...kept, ...added];
}
