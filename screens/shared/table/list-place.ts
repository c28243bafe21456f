import type { ParamMap, Params } from '@angular/router';
import type { Paging } from './paging';
import type { Sorting } from './sorting';

/** The order and the page that a list shows, for its address. */
export function placeIn(sorting: Sorting, paging: Paging<unknown>): Params {
  const order = sorting.order();
  return { sort: order?.field, direction: order?.direction, page: paging.page(), pageSize: paging.pageSize() };
}

/** Takes a place that the address brings back. */
export function goToPlace(place: ParamMap, sorting: Sorting, paging: Paging<unknown>): void {
  const field = place.get('sort');
  if (field) {
    sorting.order.set({ field, direction: place.get('direction') === 'DESC' ? 'DESC' : 'ASC' });
  }
  paging.resize(Number(place.get('pageSize')) || paging.pageSize());
  paging.goTo(Number(place.get('page')) || 0);
}
