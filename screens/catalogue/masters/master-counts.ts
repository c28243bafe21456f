/*
 * Asks for the masters of every type at once and keeps the number of each as display text. The map
 * is replaced only when all the answers are in, so a single failed search leaves the former counts
 * standing and is logged.
 */
import { inject, Injectable, signal } from '@angular/core';
import type { MasterType } from '#common/catalogue/master';
import { MasterClient } from '#screens/shared/clients/master-client';
import { MASTER_TYPE_DEFINITIONS } from '#screens/shared/masters/master-type-definitions';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';

/**
 * Limits each search, and so is also the highest number that can be told apart from "more".
 */
const MOST_COUNTED = 500;

/** How many masters each type has, inactive ones included. */
@Injectable()
export class MasterCounts {
  private readonly client = inject(MasterClient);
  private readonly counts = signal<ReadonlyMap<MasterType, string>>(new Map());

  readonly loadingCounts = new LatestRequest();

  constructor() {
    readOnceConnected(this.loadingCounts.failed, () => this.loadCounts());
  }

  /** A dash while nothing is known of the type. */
  of(masterType: MasterType): string {
    return this.counts().get(masterType) ?? '—';
  }

  loadCounts(): Promise<void> {
    return this.loadingCounts.run(
      () => Promise.all(MASTER_TYPE_DEFINITIONS.map(({ type }) => this.count(type))),
      (counts) => this.counts.set(new Map(counts)),
      (failure) => console.error('[Masters Page] Unable to load counts.', failure),
    );
  }

  private async count(masterType: MasterType): Promise<[MasterType, string]> {
    const masters = await this.client.search({ masterType, includeInactive: true, limit: MOST_COUNTED });
    // An answer that fills the limit may have been cut short: 499 masters give "499", while 500
    // give "500+".
    return [masterType, masters.length < MOST_COUNTED ? `${masters.length}` : `${MOST_COUNTED}+`];
  }
}
