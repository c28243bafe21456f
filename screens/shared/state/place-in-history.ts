import { Location } from '@angular/common';
import { inject } from '@angular/core';
import { ActivatedRoute, type Params, Router } from '@angular/router';

/** For a list about to open a record: the browser's own back button then brings back what the list showed. */
export function injectPlaceInHistory(): (queryParams: Params) => void {
  const router = inject(Router);
  const location = inject(Location);
  const relativeTo = inject(ActivatedRoute);
  return (queryParams) => {
    const address = router.serializeUrl(router.createUrlTree([], { relativeTo, queryParams }));
    // The router keeps its count of the history in the state.
    location.replaceState(address, '', location.getState());
  };
}
