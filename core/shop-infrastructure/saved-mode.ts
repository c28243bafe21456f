import { installationModeFromLocal, type MultiSystemConfiguration } from '#common/network/configuration';
import { LocalInfrastructureStore } from '#core/installation/local-infrastructure-store';
import { MachineConfigurationStore } from '#core/installation/machine-configuration-store';
import { settingOfMode } from '#core/installation/mode-settings';
import { log } from '#core/logging/log';

/** Keeps the installation mode file and the multi-system file in step. Where they differ, the second one holds. */
export class SavedMode {
  private readonly modes = MachineConfigurationStore.getInstance();
  private readonly localConfig = new LocalInfrastructureStore();

  setting(): MultiSystemConfiguration | null {
    return this.localConfig.get();
  }

  /** Completes either file from the other. Null while the user has yet to choose. */
  settingToStart(deviceId: string): MultiSystemConfiguration | null {
    const mode = this.modes.get()?.mode;
    const stored = this.localConfig.get();
    if (stored) {
      if (mode !== installationModeFromLocal(stored)) {
        this.modes.save(installationModeFromLocal(stored));
      }
      return stored;
    }
    if (!mode) {
      log.info('[Infrastructure] Waiting for installation mode selection.');
      return null;
    }
    if (mode === 'ADDITIONAL') {
      log.warn('[Infrastructure] Additional System is waiting for Main / Host connection details.');
      return null;
    }
    const defaults = settingOfMode(mode, {}, { deviceId });
    this.localConfig.save(defaults);
    return defaults;
  }

  save(setting: MultiSystemConfiguration): void {
    this.localConfig.save(setting);
    this.modes.save(installationModeFromLocal(setting));
  }

  /** Answers the function that puts both files back as they are now, present or absent. */
  remember(): () => void {
    const setting = this.localConfig.get();
    const mode = this.modes.get()?.mode;
    return () => {
      if (setting) {
        this.localConfig.save(setting);
      } else {
        this.localConfig.clear();
      }
      if (mode) {
        this.modes.save(mode);
      } else {
        this.modes.clear();
      }
    };
  }
}
