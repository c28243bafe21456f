import type { Option } from '#screens/shared/ui/option';

/** New values for some members of a record. An emptied box gives null, which is stored and reads as absent. */
export type Changes<Value> = { [Member in keyof Value]?: Value[Member] | null };

export function withEdits<Value>(value: Value, changes: NoInfer<Changes<Value>>): Value {
  return { ...value, ...changes };
}

/** Fills the members that are missing or null. An empty text, 0 and false are values and stay. */
export function withDefaults<Value extends object, Defaults extends Partial<Value>>(
  value: Value,
  defaults: Defaults,
): Value & Defaults {
  const present = new Map(Object.entries(value));
  const missing = Object.entries(defaults).filter(([member]) => (present.get(member) ?? null) === null);
  return { ...defaults, ...value, ...Object.fromEntries(missing) };
}

/** The options of a list, from pairs of stored value and shown text. */
export function optionsOf<const Value>(...pairs: (readonly [Value, string])[]): Option<Value>[] {
  return pairs.map(([value, label]) => ({ value, label }));
}

/** Options that show their stored values. */
export function plainOptions<const Value extends string>(values: readonly Value[]): Option<Value>[] {
  return values.map((value) => ({ value, label: value }));
}

export const ALIGNMENTS = optionsOf(['LEFT', 'Left'], ['CENTER', 'Center'], ['RIGHT', 'Right']);
