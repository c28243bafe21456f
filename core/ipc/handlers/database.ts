/*
 * Answers requests about the local database: its status, backup, restore, selective erasing and
 * factory reset. Backup, restore and the erasing of business data belong to the Main / Host, so
 * those handlers call `refuseOnAdditionalSystem` before they reach the service. Printers and
 * templates belong to each computer and may be erased on either kind.
 */
import type { EraseCategory, EraseSelection } from '#common/database/erase';
import { isOneOf, listOrEmpty } from '#common/plain-values';
import { cloudServicePlace } from '#core/database/cloud-copy';
import { DatabaseManagementService } from '#core/database/database-management-service';
import { DatabaseManager } from '#core/database/database-manager';
import { SelectiveDataEraseService } from '#core/database/erase/selective-data-erase-service';
import { getPlatform } from '#core/platform/platform';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import { asText } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';
import { refuseOnAdditionalSystem } from '../host-only.ts';

const RESTORE_AT_HOST = 'Restore the backup at the Main / Host.';
/**
 * The categories an Additional System may erase by itself. Adding one here lifts the refusal in
 * `erasableHere` for it.
 */
const OF_THIS_COMPUTER: EraseCategory[] = [
  'PRINTER_PROFILES',
  'PRINTER_CALIBRATION',
  'LABEL_TEMPLATES',
  'BILL_TEMPLATES',
];

export function registerDatabaseIpcHandlers(): void {
  const management = DatabaseManagementService.getInstance();
  const selectiveErase = new SelectiveDataEraseService(LocalTemplateRepository.getInstance());

  HandlerRegistry.getInstance().handleGroup('database', {
    // `syncsOffSite` needs both conditions: an Additional System reports false even when the cloud
    // service lies elsewhere.
    getStatus: () => ({
      ...DatabaseManager.getInstance().getStatus(),
      syncsOffSite:
        cloudServicePlace() === 'ELSEWHERE' && !ShopInfrastructureManager.getInstance().isAdditionalSystem(),
    }),
    changeLocation: () => management.changeDatabaseLocation(),
    createBackup() {
      refuseOnAdditionalSystem('Create the backup at the Main / Host.');
      return management.createBackup();
    },
    selectRestore() {
      refuseOnAdditionalSystem(RESTORE_AT_HOST);
      return management.selectRestore();
    },
    restoreBackup(input) {
      // Refused here as well as at the selection, because this request can arrive without the
      // other.
      refuseOnAdditionalSystem(RESTORE_AT_HOST);
      const token = asText(input?.token);
      // The progress goes to the page that asked. `this` is the calling context, which is why this
      // handler is a method and its callback an arrow function.
      return management.restore(token, (progress) => this.sender.push('database:restore-progress', progress));
    },
    openBackupFolder: (input) => getPlatform().showInFolder(asText(input?.path)),
    exitApplication: () => getPlatform().quit(),
    rebuildFromCloud() {
      throw new Error('Available after Cloud Sync is enabled.');
    },
    eraseDataPreview: (selection) => selectiveErase.preview(erasableHere(selection)),
    eraseData: (input) => selectiveErase.erase(erasableHere(input?.selection), asText(input?.confirmation)),
    factoryReset(input) {
      // A factory reset is allowed in both roles; the flag tells the service which kind of
      // computer it is resetting.
      const ofCounter = ShopInfrastructureManager.getInstance().isAdditionalSystem();
      return management.factoryReset(asText(input?.confirmation), { ofCounter });
    },
  });
}

function erasableHere(selection: EraseSelection): EraseSelection {
  // One category outside the list is enough to call the refusal, which lets a Main / Host through.
  // So label templates together with business data are refused as a whole on an Additional System,
  // while a missing or empty selection passes on to the service.
  if (!listOrEmpty(selection?.categories).every((category) => isOneOf(OF_THIS_COMPUTER, category))) {
    refuseOnAdditionalSystem('Erase business data at the Main / Host. Only printers and templates can be erased here.');
  }
  return selection;
}
