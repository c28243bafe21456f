import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { isRecord, trimmedText } from '#common/plain-values';

/** The success message that the previous screen left for the one being opened, or the empty text. */
export function injectHandedMessage(): string {
  const state: unknown = inject(Router).currentNavigation()?.extras.state ?? history.state;
  return isRecord(state) ? trimmedText(state['successMessage']) : '';
}
