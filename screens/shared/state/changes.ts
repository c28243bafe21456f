/** What the user changed in a form since it opened. */
export function changesSince<Values extends object>(opened: Partial<Values>, edited: Values): Partial<Values> {
  const changes: Partial<Values> = {};
  for (const name in edited) {
    if (!(name in opened) || !isSame(edited[name], opened[name])) {
      changes[name] = edited[name];
    }
  }
  return changes;
}

/** A list or a record in a field counts as a whole, and the same one may have been made anew. */
function isSame(left: unknown, right: unknown): boolean {
  return left === right || JSON.stringify(left) === JSON.stringify(right);
}

export function isChanged<Values extends object>(opened: Partial<Values>, edited: Values): boolean {
  return Object.keys(changesSince(opened, edited)).length > 0;
}

/** What the form opened with, less the fields that a save has sent changed. `OpenedValues` tells why. */
export function withoutSent<Values extends object>(opened: Partial<Values>, sent: Values): Partial<Values> {
  const changes = changesSince(opened, sent);
  const untouched: Partial<Values> = {};
  for (const name in opened) {
    if (!(name in changes)) {
      untouched[name] = opened[name];
    }
  }
  return untouched;
}

/** The record as it is now, with only what the user changed: someone else may have changed the rest meanwhile. */
export function withChanges<Values extends object>(present: Values, opened: Partial<Values>, edited: Values): Values {
  return { ...present, ...changesSince(opened, edited) };
}

/** The entries that a form's list opened with, by their keys. */
export type OpenedList<Entry> = ReadonlyMap<string, Partial<Entry>>;

export function listByKey<Entry>(entries: readonly Entry[], keyOf: (entry: Entry) => string): Map<string, Entry> {
  return new Map(entries.map((entry) => [keyOf(entry), entry]));
}

/** The same as `withoutSent` for a list. Of an entry that the save added or removed, only the key is left. */
export function listWithoutSent<Entry extends object>(
  opened: OpenedList<Entry>,
  sent: readonly Entry[],
  keyOf: (entry: Entry) => string,
): OpenedList<Entry> {
  const sentByKey = listByKey(sent, keyOf);
  const keys = [...opened.keys(), ...sentByKey.keys()];
  return new Map(
    keys.map((key) => {
      const before = opened.get(key);
      const after = sentByKey.get(key);
      return [key, before && after ? withoutSent(before, after) : {}];
    }),
  );
}

/**
 * The same as `withChanges` for a list: without the entries that the user removed, and with those that the user added
 * or changed. What was removed elsewhere goes, unless the user has changed it.
 */
export function withListChanges<Entry extends object>(
  present: readonly Entry[],
  opened: OpenedList<Entry>,
  edited: readonly Entry[],
  keyOf: (entry: Entry) => string,
): Entry[] {
  const presentByKey = listByKey(present, keyOf);
  const editedByKey = listByKey(edited, keyOf);
  const kept = present.flatMap((entry) => {
    const before = opened.get(keyOf(entry));
    const after = editedByKey.get(keyOf(entry));
    if (!after) {
      return before ? [] : [entry];
    }
    return [before ? withChanges(entry, before, after) : after];
  });
  const added = edited.filter((entry) => {
    const before = opened.get(keyOf(entry));
    return !presentByKey.has(keyOf(entry)) && (!before || isChanged(before, entry));
  });
  return [...kept, ...added];
}
