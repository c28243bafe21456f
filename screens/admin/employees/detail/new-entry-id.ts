import { inject, linkedSignal, type Signal } from '@angular/core';
import { EmployeeDetailStore } from './employee-detail-store';

/** The id of the entry in a form until it is listed, also when the answer to its save was lost. The next one is another. */
export function injectNewEntryId(listed: () => readonly { id: string }[]): Signal<string> {
  const { employee } = inject(EmployeeDetailStore);
  return linkedSignal<{ employee: unknown; ids: string[] }, string>({
    source: () => ({ employee: employee(), ids: listed().map(({ id }) => id) }),
    computation: ({ employee, ids }, before) =>
      before && before.source.employee === employee && !ids.includes(before.value) ? before.value : crypto.randomUUID(),
  });
}
