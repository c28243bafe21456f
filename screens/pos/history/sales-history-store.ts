import { computed, Injectable, signal } from '@angular/core';
import { localDate } from '#common/local-date';
import type { CashSessionHistoryRow } from '#common/sales/cash-session';
import { EMPTY_HISTORY_SUMMARY, type SalesHistory, type SalesHistoryRow } from '#common/sales/sales-history';
import { requireGroup } from '#screens/shared/clients/desktop-bridge';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';
import { Timer } from '#screens/shared/state/timer';
import { Paging } from '#screens/shared/table/paging';
import { type FilterState, hasFilters, historyFilter, type Period, readFilterState } from './history-filters';
import { cutListNote } from './sale-texts';

const NO_DESKTOP = 'Sales History requires Ormida Desktop.';
const LOAD_FAILED = 'Unable to load sales.';
const DAY_CHECK_MS = 60_000;

@Injectable()
export class SalesHistoryStore {
  private readonly billRequest = new LatestRequest();
  private readonly shiftRequest = new LatestRequest();
  private loadedOn = localDate();

  readonly filterState = signal(readFilterState());
  readonly moreOpen = signal(false);
  readonly rows = signal<SalesHistoryRow[]>([]);
  readonly summary = signal(EMPTY_HISTORY_SUMMARY);
  readonly sessions = signal<readonly CashSessionHistoryRow[]>([]);
  readonly pageSize = signal(100);
  readonly paging = new Paging(this.rows, this.pageSize);
  /** In the whole list, not the page. */
  readonly selectedIndex = signal(-1);
  readonly feedback = new Feedback();

  /** The last load failed, so nothing is known of the chosen period. */
  readonly isUnknown = this.billRequest.failed;
  readonly loading = computed(() => this.billRequest.pending() || this.shiftRequest.pending());
  readonly hasFilters = computed(() => hasFilters(this.filterState()));
  readonly cutNote = computed(() => cutListNote({ rows: this.rows(), summary: this.summary() }));
  readonly selected = computed(() => this.rows().at(this.selectedIndex()));

  constructor() {
    readOnceConnected(this.isUnknown, () => this.load());
    // A list that stood open over night would show yesterday as "Today".
    new Timer().every(DAY_CHECK_MS, () => localDate() !== this.loadedOn && this.load(this.selected()?.id));
  }

  /** Changes filters without loading, as typing does. */
  change(changes: Partial<FilterState>): void {
    this.filterState.update((filters) => ({ ...filters, ...changes }));
  }

  /** Selects the bill of that row id, or the first. */
  apply(changes: Partial<FilterState>, rowId?: string | null): Promise<void> {
    this.change(changes);
    return this.load(rowId);
  }

  /** A custom range loads only once one of its dates is changed. */
  async chooseDatePreset(datePreset: FilterState['datePreset']): Promise<void> {
    this.change({ datePreset });
    if (datePreset !== 'CUSTOM') {
      await this.load();
    }
  }

  clearFilters(): Promise<void> {
    this.moreOpen.set(false);
    return this.apply(readFilterState());
  }

  async load(rowId?: string | null): Promise<void> {
    const filter = historyFilter(this.filterState());
    this.loadedOn = localDate();
    let shiftsLoaded = Promise.resolve();
    this.feedback.clear();
    this.shiftRequest.cancel();
    await this.billRequest.run(
      () => requireGroup('pos', NO_DESKTOP).salesHistory(filter),
      (history) => {
        this.show(history, rowId);
        shiftsLoaded = this.loadShifts(filter);
      },
      (failure) => {
        // The bills and shifts of another period must not pass for those of this one.
        this.show({ rows: [], summary: EMPTY_HISTORY_SUMMARY });
        this.sessions.set([]);
        this.feedback.fail(failure, LOAD_FAILED);
      },
    );
    await shiftsLoaded;
  }

  choosePageSize(pageSize: number): void {
    this.pageSize.set(pageSize);
    this.paging.goTo(0);
  }

  moveSelection(step: number): void {
    const lastIndex = this.rows().length - 1;
    if (lastIndex >= 0) {
      this.selectedIndex.update((index) => Math.max(0, Math.min(index + step, lastIndex)));
      this.paging.reveal(this.selectedIndex());
    }
  }

  private show({ rows, summary }: SalesHistory, rowId?: string | null): void {
    const index = rows.findIndex(({ id }) => id === rowId);
    this.rows.set(rows);
    this.summary.set(summary);
    this.selectedIndex.set(index < 0 && rows.length > 0 ? 0 : index);
    this.paging.reveal(this.selectedIndex());
  }

  private loadShifts({ start, end }: Period): Promise<void> {
    return this.shiftRequest.run(
      () => requireGroup('pos', NO_DESKTOP).cashSessionHistory(start, end),
      (sessions) => this.sessions.set(sessions),
      (failure) => {
        this.sessions.set([]);
        this.feedback.fail(failure, LOAD_FAILED);
      },
    );
  }
}
