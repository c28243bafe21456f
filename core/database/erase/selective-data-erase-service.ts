import { ERASE_CONFIRMATION, type ErasePlan, type EraseResult, type EraseSelection } from '#common/database/erase';
import { backupTo, safetyBackupPathFor } from '../backup-file.ts';
import { runBackupTask } from '../backup-tasks.ts';
import { backUpThenChange } from '../safety-copy.ts';
import { planErase } from './erase-plan.ts';
import { eraseRows } from './erase-rows.ts';
import { removeShopTemplates, type ErasableTemplates } from './shop-templates.ts';

/** Removes chosen kinds of data from this computer's own database, and leaves the rest in place. */
export class SelectiveDataEraseService {
  private readonly templates: ErasableTemplates;

  constructor(templates: ErasableTemplates) {
    this.templates = templates;
  }

  preview(selection: EraseSelection | undefined): ErasePlan {
    return planErase(selection, this.templates);
  }

  async erase(selection: EraseSelection | undefined, confirmation: string): Promise<EraseResult> {
    if (confirmation !== ERASE_CONFIRMATION) {
      throw new Error('Type ERASE to confirm selected data removal.');
    }
    const { resolved, blockedReasons } = this.preview(selection);
    if (!selection || resolved.length === 0) {
      throw new Error('Select at least one data category.');
    }
    if (blockedReasons.length > 0) {
      throw new Error(blockedReasons[0]);
    }

    const outcome = await backUpThenChange(
      async () => (selection.createBackup ? { safetyBackupPath: await writeSafetyBackup() } : {}),
      (backup) => {
        const rowCounts = eraseRows(resolved, { reachesCloud: selection.scope === 'LOCAL_AND_CLOUD' });
        return { ...backup, counts: { ...rowCounts, ...removeShopTemplates(this.templates, resolved) } };
      },
    );
    if (!(await runBackupTask('isDatabaseSound'))) {
      throw new Error(
        'Data was erased, but the local database integrity check did not pass. Restore the safety backup before continuing.',
      );
    }
    return { erased: true, scope: selection.scope, ...outcome, resolved };
  }
}

async function writeSafetyBackup(): Promise<string> {
  const destination = safetyBackupPathFor(`pre-erase-${Date.now()}`);
  await backupTo(destination);
  return destination;
}
