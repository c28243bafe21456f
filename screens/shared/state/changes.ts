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

/** The record as it is now, with only what the user changed: someone else may have changed the rest meanwhile. */
export function withChanges<Values extends object>(present: Values, opened: Values, edited: Values): Values {
  return { ...present, ...changesSince(opened, edited) };
}
