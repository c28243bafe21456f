import type { SalesHistory, SalesHistoryFilter } from '#common/sales/sales-history';
import { billHistory } from './bill-history.ts';
import { exchangeHistory } from './exchange-history.ts';
import { historyWindow } from './history-window.ts';

/** Settles what "today" is, so that a read that has to wait its turn still means the day it was asked on. */
export function datedFilter(filterOrSearch: SalesHistoryFilter | string): SalesHistoryFilter {
  const filter = typeof filterOrSearch === 'string' ? { search: filterOrSearch } : filterOrSearch;
  return { ...filter, ...historyWindow(filter) };
}

export function salesHistory(filterOrSearch: SalesHistoryFilter | string = ''): SalesHistory {
  const filter = datedFilter(filterOrSearch);
  return filter.status === 'EXCHANGE' ? exchangeHistory(filter) : billHistory(filter);
}
