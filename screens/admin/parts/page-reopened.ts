import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';

/** Hears the sidebar's entry for the page that is open already, whose form and list share one address. */
export function onPageReopened(listener: () => void): void {
  inject(Router)
    .events.pipe(takeUntilDestroyed())
    .subscribe((event) => {
      if (event instanceof NavigationSkipped) {
        listener();
      }
    });
}
