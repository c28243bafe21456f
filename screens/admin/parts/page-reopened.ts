import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';

/**
 * Hears the sidebar's entry for the page that is open already, whose form and list share one address. The router also
 * comes back to that address by itself, after a "back" whose question was answered with "Stay".
 */
export function onPageReopened(listener: () => void): void {
  const router = inject(Router);
  router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
    if (event instanceof NavigationSkipped && router.currentNavigation()?.trigger === 'imperative') {
      listener();
    }
  });
}
