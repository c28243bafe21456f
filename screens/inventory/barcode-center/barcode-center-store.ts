import { inject, Injectable, signal } from '@angular/core';
import { isStopped, type PrintExecutionRow } from '#common/labels/execution-records';
import type { PendingLabelRow, PrintedLabelRow, PrintHistoryRow } from '#common/labels/job-records';
import { LABEL_PROFILES } from '#common/labels/label-profiles';
import type { PrinterRow } from '#common/labels/printer-records';
import type { ListedLabelTemplate } from '#common/labels/template-records';
import { BarcodeCenterClient } from '#screens/shared/clients/barcode-center-client';
import { failureText } from '#screens/shared/format/failure-text';
import { Busy } from '#screens/shared/state/busy';
import { Feedback } from '#screens/shared/state/feedback';
import { LatestRequest } from '#screens/shared/state/latest-request';
import { readOnceConnected } from '#screens/shared/state/once-connected';

const PRINTER_ID = /^[0-9a-f-]{36}$/;

export type SubPage = 'queue' | 'search' | 'history';

/** What the sub-pages of the barcode center share: the loaded data, the messages and the print that is starting. */
@Injectable()
export class BarcodeCenterStore {
  private readonly client = inject(BarcodeCenterClient);
  private readonly load = new LatestRequest();
  private readonly looking = new Busy();

  readonly subPage = signal<SubPage>('queue');
  readonly loading = this.load.pending;
  /** Stays true during a reload, so that the field in which somebody is scanning does not disappear. */
  readonly loaded = signal(false);
  readonly loadError = signal('');
  readonly working = new Busy();
  readonly feedback = new Feedback();

  readonly queue = signal<readonly PendingLabelRow[]>([]);
  readonly templates = signal<readonly ListedLabelTemplate[]>([]);
  readonly printers = signal<readonly PrinterRow[]>([]);
  /** By label profile. */
  readonly defaultPrinters = signal<ReadonlyMap<string, PrinterRow | null>>(new Map());
  readonly activeExecution = signal<PrintExecutionRow | null>(null);
  readonly history = signal<readonly PrintHistoryRow[]>([]);
  /** What the printed labels or the history were last searched for. A reload repeats it, whatever is being typed. */
  readonly searchedText = signal('');
  readonly searchResults = signal<readonly PrintedLabelRow[]>([]);

  constructor() {
    readOnceConnected(this.load.failed, () => this.refresh());
  }

  async refresh(clearMessages = true): Promise<void> {
    this.loadError.set('');
    if (clearMessages) {
      this.feedback.clear();
    }
    const searchedText = this.searchedText();
    await this.load.run(
      () => this.fetchAll(searchedText),
      ([queue, templates, printers, defaultPrinters, recoverable, history, searchResults]) => {
        this.queue.set(queue);
        this.templates.set(templates);
        this.printers.set(printers);
        this.defaultPrinters.set(new Map(defaultPrinters));
        this.activeExecution.update((shown) => runToShow(shown, recoverable));
        if (searchedText === this.searchedText()) {
          this.history.set(history);
          this.searchResults.set(searchResults);
        }
        this.loaded.set(true);
      },
      (failure) => {
        this.loaded.set(false);
        this.loadError.set(failureText(failure, 'Unable to load Barcode Center.'));
        this.feedback.refuse(this.loadError());
      },
    );
  }

  /** Called again and again, since nobody presses Refresh on an empty list. A failure only waits for the next call. */
  async lookForLabels(): Promise<void> {
    if (this.subPage() !== 'queue' || !this.loaded() || this.loading()) {
      return;
    }
    await this.looking.run(async () => {
      const shown = this.queue();
      const found = await this.client.getPendingLabels().catch(() => []);
      // What a late answer lists may have been printed since.
      if (found.length > 0 && this.queue() === shown) {
        this.queue.set(found);
      }
    });
  }

  /** After a failure it also reads the lists again: the labels may have been printed at another counter. */
  async attempt(fallback: string, action: () => Promise<void>): Promise<void> {
    await action().catch(async (failure: unknown) => {
      await this.refresh(false);
      this.feedback.fail(failure, fallback);
    });
  }

  /** A print of another computer is on record under its printer's name; one of an earlier version, under an id. */
  printerName(printerId: string): string {
    const name = this.printers().find(({ id }) => id === printerId)?.printer_name ?? printerId;
    return PRINTER_ID.test(name) ? 'Another printer' : name;
  }

  /** The history and the printed labels grow with the shop, so only the sub-page that shows them asks for them. */
  private fetchAll(searchedText: string) {
    const { client } = this;
    return Promise.all([
      client.getPendingLabels(),
      client.getTemplates(),
      client.getPrinters(),
      Promise.all(LABEL_PROFILES.map(async (profile) => [profile, await client.getDefaultPrinter(profile)] as const)),
      client.getRecoverableExecutions(),
      this.subPage() === 'history' ? client.getHistory(searchedText) : [],
      this.subPage() === 'search' ? client.search(searchedText) : [],
    ]);
  }
}

/** A stopped run stays on show only while it has labels left. */
function runToShow(shown: PrintExecutionRow | null, recoverable: PrintExecutionRow[]): PrintExecutionRow | null {
  if (shown && !isStopped(shown)) {
    return shown;
  }
  return recoverable.find(({ id }) => id === shown?.id) ?? recoverable[0] ?? null;
}
