import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';

/** For a page that opens another after an answer. Whoever has gone on to other work meanwhile is left at it. */
export function injectOnwardNavigation(): Router['navigate'] {
  const router = inject(Router);
  const page = inject(DestroyRef);
  return async (commands, extras) => page.destroyed || router.navigate(commands, extras);
}
