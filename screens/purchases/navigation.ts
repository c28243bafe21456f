import { inject } from '@angular/core';
import { type NavigationBehaviorOptions, Router } from '@angular/router';

type Navigate = (address: string, cancelledMessage: string, options?: NavigationBehaviorOptions) => Promise<void>;

/** Answers a function that opens an address, and fails with the given sentence when that does not take place. */
export function injectNavigate(): Navigate {
  const router = inject(Router);
  return async (address, cancelledMessage, options) => {
    if (!(await router.navigateByUrl(address, options))) {
      throw new Error(cancelledMessage);
    }
  };
}
