import { DatabaseManagementService } from '#core/database/database-management-service';
import { DatabaseManager } from '#core/database/database-manager';
import { SelectiveDataEraseService } from '#core/database/erase/selective-data-erase-service';
import { getPlatform } from '#core/platform/platform';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import { asText } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';

export function registerDatabaseIpcHandlers(): void {
  const management = DatabaseManagementService.getInstance();
  const selectiveErase = new SelectiveDataEraseService(LocalTemplateRepository.getInstance());

  HandlerRegistry.getInstance().handleGroup('database', {
    getStatus: () => DatabaseManager.getInstance().getStatus(),
    changeLocation: () => management.changeDatabaseLocation(),
    createBackup: () => management.createBackup(),
    selectRestore: () => management.selectRestore(),
    restoreBackup(input) {
      const token = asText(input?.token);
      return management.restore(token, (progress) => this.sender.push('database:restore-progress', progress));
    },
    openBackupFolder: (input) => getPlatform().showInFolder(asText(input?.path)),
    exitApplication: () => getPlatform().quit(),
    rebuildFromCloud() {
      throw new Error('Available after Cloud Sync is enabled.');
    },
    eraseDataPreview: (selection) => selectiveErase.preview(selection),
    eraseData: (input) => selectiveErase.erase(input?.selection, asText(input?.confirmation)),
    factoryReset: (input) => management.factoryReset(asText(input?.confirmation)),
  });
}
