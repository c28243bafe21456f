import { computed, signal } from '@angular/core';
import {
  DEFAULT_HUB_HOST,
  DEFAULT_HUB_PORT,
  installationModeFromLocal,
  type MultiSystemConfiguration,
} from '#common/network/configuration';

export type SystemMode = 'SINGLE_TERMINAL' | 'HOST' | 'CLIENT';

const EVERY_INTERFACE = '0.0.0.0';
const OWN_ADDRESSES = [DEFAULT_HUB_HOST, EVERY_INTERFACE, 'localhost'];

export function systemModeOf(setting: Pick<MultiSystemConfiguration, 'operationMode' | 'terminalRole'>): SystemMode {
  const modes = { SINGLE: 'SINGLE_TERMINAL', HOST: 'HOST', ADDITIONAL: 'CLIENT' } as const;
  return modes[installationModeFromLocal(setting)];
}

/** The computer mode and its connection as they stand in the form. The core checks the address, the port and the key. */
export class ConnectionForm {
  readonly systemMode = signal<SystemMode>('SINGLE_TERMINAL');
  readonly hubHost = signal('');
  readonly hubPort = signal<number | null>(DEFAULT_HUB_PORT);
  readonly connectionKey = signal('');

  private readonly savedConnection = signal('');
  private readonly connectionSnapshot = computed(() => {
    const mode = this.systemMode();
    const { hubHost, hubPort } = this.toRequest();
    return mode === 'SINGLE_TERMINAL'
      ? mode
      : JSON.stringify([mode, hubHost.trim(), hubPort, this.connectionKey().trim()]);
  });

  readonly hasPendingModeChanges = computed(
    () => this.savedConnection() !== '' && this.savedConnection() !== this.connectionSnapshot(),
  );

  /** Takes the applied setting. A computer without one keeps what the form holds. */
  showApplied(setting: MultiSystemConfiguration | null): void {
    if (setting) {
      this.systemMode.set(systemModeOf(setting));
      this.hubHost.set(setting.hubHost);
      this.hubPort.set(setting.hubPort);
      this.connectionKey.set(setting.hubAuthSecret ?? '');
    }
    this.savedConnection.set(this.connectionSnapshot());
  }

  chooseMode(mode: SystemMode): void {
    this.systemMode.set(mode);
    if (mode === 'CLIENT' && OWN_ADDRESSES.includes(this.hubHost())) {
      this.hubHost.set('');
    }
  }

  generateConnectionKey(): void {
    this.connectionKey.set(crypto.randomUUID().replaceAll('-', ''));
  }

  toRequest(): MultiSystemConfiguration {
    const mode = this.systemMode();
    const isSingle = mode === 'SINGLE_TERMINAL';
    return {
      operationMode: isSingle ? 'SINGLE_TERMINAL' : 'MULTI_TERMINAL',
      terminalRole: mode === 'HOST' ? 'HUB' : 'GENERAL',
      hubHost: { SINGLE_TERMINAL: DEFAULT_HUB_HOST, HOST: EVERY_INTERFACE, CLIENT: this.hubHost() }[mode],
      hubPort: this.hubPort() ?? 0,
      hubAuthSecret: isSingle ? null : this.connectionKey(),
      hubDeviceId: null,
    };
  }
}
