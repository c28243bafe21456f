/*
 * Keeps the chosen installation mode in a JSON file under the user data folder, tied to the shop
 * and device that it was chosen for. Reading and saving go through the same shape check, so a
 * record that is saved can also be read back. Reading answers null for whatever cannot be used,
 * while saving throws.
 */
import { rmSync } from 'node:fs';
import { z } from 'zod';
import { INSTALLATION_MODES, type InstallationMode, type InstallationModeRecord } from '#common/network/configuration';
import { requireInstallation } from '#core/erp-login/installation';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { InstallationIdentityStore } from '#core/platform/installation-identity-store';
import { userDataPath } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';

export const INVALID_MODE_MESSAGE = 'Select a valid installation mode.';

const recordShape = z.object({
  formatVersion: z.literal(1),
  shopId: z.string().trim().min(1),
  deviceId: z.string().trim().min(1),
  mode: z.enum(INSTALLATION_MODES),
  configuredAt: z.int().min(1),
});

const filePath = () => userDataPath('configuration', 'installation-mode.json');

function parseMachineConfiguration(value: unknown): InstallationModeRecord | null {
  return recordShape.safeParse(value).data ?? null;
}

function belongsToMachine(record: InstallationModeRecord | null, shopId: string, deviceId: string): boolean {
  // A null record fails the first comparison, so the second is never reached with one.
  return record?.shopId === shopId && record.deviceId === deviceId;
}

/** The installation mode chosen for this computer. A file copied from another computer counts as absent. */
export class MachineConfigurationStore {
  static getInstance(): MachineConfigurationStore {
    return singleInstance(MachineConfigurationStore);
  }

  get(): InstallationModeRecord | null {
    const identity = InstallationIdentityStore.getInstance().getIdentity();
    if (!identity) {
      return null;
    }
    try {
      // A missing file is read as the text 'null' and ends as null without a log entry. Only a
      // failure to read or parse the file is logged; a record of the wrong shape or of another
      // computer is passed over silently.
      const record = parseMachineConfiguration(JSON.parse(readTextIfPresent(filePath()) ?? 'null'));
      return belongsToMachine(record, identity.shopId, identity.deviceId) ? record : null;
    } catch (failure) {
      log.error('[InstallationMode] Unable to read machine configuration.', failure);
      return null;
    }
  }

  save(mode: InstallationMode): InstallationModeRecord {
    // The check also covers the mode, which may be invalid at run time in spite of its type.
    // Nothing is written when it fails, so the earlier choice stays.
    const record = parseMachineConfiguration({
      formatVersion: 1,
      ...requireInstallation(),
      mode,
      configuredAt: Date.now(),
    });
    if (!record) {
      throw new Error(INVALID_MODE_MESSAGE);
    }
    writeJsonAtomically(filePath(), record);
    return record;
  }

  clear(): void {
    rmSync(filePath(), { force: true });
  }
}
