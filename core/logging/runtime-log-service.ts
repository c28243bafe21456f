/*
 * Takes log inputs from the console, the process and direct callers, cleans them into entries and
 * keeps them in the log files. Record is the one way in: it builds the entry, drops a quick repeat
 * and appends the rest. Listing, counting and exporting read back from the files, so they also see
 * entries from earlier runs. The instance holds the last accepted entry and the functions that
 * remove the installed captures.
 */
import { randomUUID } from 'node:crypto';
import fs from 'node:fs/promises';
import { clamp, finiteNumber, trimmedText } from '#common/plain-values';
import {
  type RuntimeLogEntry,
  type RuntimeLogInput,
  type RuntimeLogQuery,
  type RuntimeLogSummary,
  splitLogTag,
  type SupportLogExport,
} from '#common/runtime-log';
import { getPlatform, userDataPath } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';
import { installConsoleCapture, installProcessCapture } from './automatic-capture.ts';
import { LogFiles } from './log-files.ts';
import { cleanText, LONGEST_DETAILS, serializeDetails } from './redaction.ts';
import { supportLogText } from './support-log.ts';

const LONGEST_MESSAGE = 3000;
const LONGEST_MODULE = 120;
const REPEAT_WINDOW_MS = 750;
const DEFAULT_PAGE = 500;
const LARGEST_PAGE = 2000;

/**
 * Masking and cutting happen here, before anything is written. Each fallback is chosen after
 * cleaning, so a module or message of blanks counts as missing. The tag leaves the message even
 * when the input names its own module.
 */
function toEntry(input: RuntimeLogInput): RuntimeLogEntry {
  const { tag, text } = splitLogTag(input.message);
  const { appVersion, environment } = getPlatform();
  return {
    id: randomUUID(),
    timestamp: Date.now(),
    level: input.level,
    source: input.source,
    module: cleanText(input.module, LONGEST_MODULE) || cleanText(tag, LONGEST_MODULE) || 'Application',
    message: cleanText(text, LONGEST_MESSAGE) || 'Unknown application event',
    details: input.details == null ? null : serializeDetails(input.details),
    stack: input.stack ? cleanText(input.stack, LONGEST_DETAILS) : null,
    appVersion,
    environment,
  };
}

function searchTextOf(entry: RuntimeLogEntry): string {
  return [entry.module, entry.message, entry.details, entry.stack].join(' ').toLowerCase();
}

/** The warnings and errors of the core and of the screens, with credentials masked. */
export class RuntimeLogService {
  private readonly files = new LogFiles(userDataPath());
  private lastAccepted = { fingerprint: '', timestamp: 0 };
  private captures: (() => void)[] = [];

  static getInstance(): RuntimeLogService {
    return singleInstance(RuntimeLogService);
  }

  installAutomaticCapture(): void {
    // A second installation would wrap the wrapped console and record each warning twice.
    if (this.captures.length === 0) {
      const record = (input: RuntimeLogInput) => this.record(input);
      this.captures = [installConsoleCapture(record), installProcessCapture(record)];
    }
  }

  removeAutomaticCapture(): void {
    // The list is emptied as it is read, so a second removal does nothing and a later installation
    // works again.
    this.captures.splice(0).forEach((remove) => remove());
  }

  record(input: RuntimeLogInput): void {
    // A failure must not be reported through the console from here: with the capture installed,
    // the report would come straight back into this method.
    try {
      const entry = toEntry(input);
      if (this.acceptUnlessRepeated(entry)) {
        this.files.append(entry);
      }
    } catch {
      // Logging never interrupts a business operation.
    }
  }

  list(query?: RuntimeLogQuery): RuntimeLogEntry[] {
    const level = query?.level ?? 'ALL';
    const search = trimmedText(query?.search).toLowerCase();
    // A missing limit gives 500, 0 becomes 1, 2.7 becomes 2 and 5000 becomes 2000.
    const limit = clamp(Math.trunc(finiteNumber(query?.limit, DEFAULT_PAGE)), 1, LARGEST_PAGE);
    // An empty search text is found in every entry and so filters nothing. The cut comes last, so
    // the limit counts matching entries, newest first.
    return this.files
      .entries()
      .filter((entry) => level === 'ALL' || entry.level === level)
      .filter((entry) => searchTextOf(entry).includes(search))
      .sort((first, second) => second.timestamp - first.timestamp)
      .slice(0, limit);
  }

  summary(since?: number): RuntimeLogSummary {
    const threshold = typeof since === 'number' && Number.isFinite(since) ? since : 0;
    // Strictly later than the threshold, so a caller can pass back the last latestAt without
    // counting that entry again.
    const recent = this.files.stamps().filter((stamp) => stamp.timestamp > threshold);
    return {
      errors: recent.filter((stamp) => stamp.level === 'ERROR').length,
      warnings: recent.filter((stamp) => stamp.level === 'WARN').length,
      latestAt: recent.reduce<number | null>((latest, stamp) => Math.max(latest ?? 0, stamp.timestamp), null),
    };
  }

  clear(): void {
    this.files.clear();
  }

  async exportLogs(): Promise<SupportLogExport> {
    // Windows allows no colon in a file name: 10:15:30.250Z becomes 10-15-30-250Z.
    const time = new Date().toISOString().replace(/[:.]/g, '-');
    const filePath = await getPlatform().dialogs.chooseSaveFile({
      title: 'Export Ormida Support Log',
      defaultPath: `Ormida-Support-Log-${time}.txt`,
      filters: [{ name: 'Text log', extensions: ['txt'] }],
    });
    if (!filePath) {
      return { cancelled: true, filePath: null };
    }
    // The list holds the newest entries first, while the support log reads oldest first. The list
    // is a fresh array, so reversing it in place disturbs nobody.
    await fs.writeFile(filePath, supportLogText(this.list({ limit: LARGEST_PAGE }).reverse()));
    return { cancelled: false, filePath };
  }

  private acceptUnlessRepeated(entry: RuntimeLogEntry): boolean {
    // The details are left out, so entries that differ only there count as repeats.
    const fingerprint = [entry.level, entry.source, entry.module, entry.message, entry.stack].join('|');
    const last = this.lastAccepted;
    // Only the last accepted entry is compared: A, B, A in quick succession are all stored. A
    // dropped repeat leaves the time unchanged, so a steady stream still leaves an entry about
    // every 750 ms.
    if (fingerprint === last.fingerprint && entry.timestamp - last.timestamp < REPEAT_WINDOW_MS) {
      return false;
    }
    this.lastAccepted = { fingerprint, timestamp: entry.timestamp };
    return true;
  }
}
