import { linkedSignal, signal, type WritableSignal } from '@angular/core';

/** The values of a form as one signal each, for two-way binding. */
export type Draft<Values> = { readonly [Name in keyof Values]: WritableSignal<Values[Name]> };

export function draftOf<Values extends object>(values: Values): Draft<Values> {
  return Object.fromEntries(Object.entries(values).map(([name, value]) => [name, signal(value)])) as Draft<Values>;
}

/** A draft that starts afresh whenever `source` changes. */
export function linkedDraft<Values extends object>(source: () => unknown, fresh: () => Values): Draft<Values> {
  const field = (name: string) => linkedSignal({ source, computation: () => fresh()[name as keyof Values] });
  return Object.fromEntries(Object.keys(fresh()).map((name) => [name, field(name)])) as unknown as Draft<Values>;
}

export function valuesOf<Values extends object>(draft: Draft<Values>): Values {
  const fields = Object.entries<() => unknown>(draft);
  return Object.fromEntries(fields.map(([name, field]) => [name, field()])) as Values;
}
