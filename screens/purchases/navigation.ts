import type { NavigationExtras } from '@angular/router';
import { injectOnwardNavigation } from '#screens/shared/state/onward-navigation';

type Navigate = (address: string, cancelledMessage: string, options?: NavigationExtras) => Promise<void>;

/** Answers a function that opens an address, and fails with the given sentence when that does not take place. */
export function injectNavigate(): Navigate {
  const navigate = injectOnwardNavigation();
  return async (address, cancelledMessage, options) => {
    if (!(await navigate([address], options))) {
      throw new Error(cancelledMessage);
    }
  };
}
