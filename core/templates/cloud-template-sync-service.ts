/*
 * Runs one refresh of the supplied templates and reports it as counts with a message. It needs the
 * device credential, reads the catalogue, keeps the chosen default of each role and hands the
 * entries one by one to the local repository. A failure before the entries are reached makes the
 * whole refresh unavailable, while a failure within one entry only adds to the failed count.
 */
import { messageOf } from '#common/failure-text';
import type { TemplateSyncResult } from '#common/templates/template';
import { getDatabase } from '#core/database/connection';
import { log } from '#core/logging/log';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { singleInstance } from '#core/platform/single-instance';
import { download, fetchCatalog } from './catalog-client.ts';
import { activeDefaults, type CatalogEntry } from './catalog-entry.ts';
import { LocalTemplateRepository } from './local-template-repository.ts';

/**
 * Used only in the log; both kinds of refresh run the same steps.
 */
type SyncReason = 'STARTUP' | 'MANUAL';
type Outcome = 'DOWNLOADED' | 'UPDATED' | 'SKIPPED' | 'FAILED';

/** Keeps the supplied templates in step with the catalogue of the shop's cloud service. */
export class CloudTemplateSyncService {
  private readonly repository = LocalTemplateRepository.getInstance();

  static getInstance(): CloudTemplateSyncService {
    return singleInstance(CloudTemplateSyncService);
  }

  /** Never rejects: whatever goes wrong, the stored templates stay in use. */
  async sync(reason: SyncReason): Promise<TemplateSyncResult> {
    try {
      const credential = InstallationIdentityStore.getInstance().getDeviceCredential();
      // Ends here before any request is made.
      if (!credential) {
        return unavailable('Ormida default templates are unavailable because this computer has no device credential.');
      }
      const entries = activeDefaults(await fetchCatalog(credential));
      // Without an open database the whole sync is unavailable, rather than each entry failed.
      getDatabase();
      const outcomes: Outcome[] = [];
      // One at a time, so downloads do not overlap within a refresh. syncEntry turns its own
      // failures into an outcome, so a bad file does not stop the entries after it.
      for (const entry of entries) outcomes.push(await this.syncEntry(entry, reason));
      return summarize(outcomes);
    } catch (failure) {
      const message = messageOf(failure, 'Unable to refresh Ormida default templates.');
      log.warn('[Templates] Default template catalog sync unavailable.', { reason, message });
      return unavailable(`${message} Existing local templates remain available.`);
    }
  }

  private async syncEntry(entry: CatalogEntry, reason: SyncReason): Promise<Outcome> {
    try {
      // Asked before the download, so a current template costs no file request.
      if (this.repository.holdsCurrentVersion(entry)) return 'SKIPPED';
      // The download is awaited before the repository is called, so a file that cannot be fetched
      // or parsed changes nothing in the store.
      return this.repository.syncCloudSystemTemplate(entry, await download(entry.downloadUrl));
    } catch (failure) {
      log.error('[Templates] Default template sync item failed.', {
        reason,
        id: entry.id,
        templateRole: entry.templateRole,
        message: messageOf(failure, 'The template could not be stored.'),
      });
      return 'FAILED';
    }
  }
}

function unavailable(message: string): TemplateSyncResult {
  return { available: false, downloaded: 0, updated: 0, skipped: 0, failed: 0, message };
}

function summarize(outcomes: Outcome[]): TemplateSyncResult {
  const count = (wanted: Outcome): number => outcomes.filter((outcome) => outcome === wanted).length;
  const downloaded = count('DOWNLOADED');
  const updated = count('UPDATED');
  const skipped = count('SKIPPED');
  const failed = count('FAILED');
  // The message adds downloads and updates together, while the result keeps them apart: 1
  // downloaded, 1 updated and 2 skipped read as "2 updated, 2 current". Failures are mentioned
  // only if there are some.
  const parts = [`${downloaded + updated} updated`, `${skipped} current`];
  if (failed > 0) parts.push(`${failed} failed`);
  const message = `Ormida defaults checked: ${parts.join(', ')}.`;
  return { available: true, downloaded, updated, skipped, failed, message };
}
