import type { InstallationSummary } from '#common/network/configuration';
import type { ShopInfrastructureStatus } from '#common/network/infrastructure-status';
import type { CloudBootstrap, SyncStatus } from '#common/sync/sync-status';
import type { Fact } from '#screens/shared/ui/fact-list';
import { timeOrNever } from '../parts/maintenance';

export function identityFacts(identity: InstallationSummary | null): Fact[] {
  return [
    { label: 'Shop', value: identity?.shopName },
    { label: 'Shop Code', value: identity?.shopCode },
    { label: 'Device', value: identity?.deviceName },
    { label: 'Device ID', value: identity?.deviceId, code: true },
    { label: 'Cloud Environment', value: identity?.cloudConfig.environment },
    { label: 'Config Version', value: identity?.cloudConfigVersion },
  ];
}

export function bootstrapFacts({ state, cloudDataDetected, restoredRecords, message }: CloudBootstrap): Fact[] {
  const detected = cloudDataDetected ? 'Yes' : 'No';
  return [
    { label: 'Bootstrap State', value: state },
    { label: 'Cloud Data Detected', value: cloudDataDetected === null ? 'Not checked' : detected },
    { label: 'Restored Records', value: restoredRecords },
    { label: 'Bootstrap Result', value: message, wide: true },
  ];
}

export function syncFacts({ lastPushAt, lastPullAt, progress, lastError }: SyncStatus): Fact[] {
  const { phase, uploaded, downloaded, applied } = progress;
  return [
    { label: 'Last Push', value: timeOrNever(lastPushAt) },
    { label: 'Last Pull', value: timeOrNever(lastPullAt) },
    {
      label: 'Current Sync',
      value: `${phase} · ${uploaded} uploaded · ${downloaded} downloaded · ${applied} applied`,
      wide: true,
    },
    ...failureFact('Last Sync Error', lastError),
  ];
}

export function ownershipFacts(status: ShopInfrastructureStatus): Fact[] {
  return [
    { label: 'Operation Mode', value: status.operationMode },
    { label: 'Terminal Role', value: status.terminalRole },
    { label: 'Local Hub', value: status.hubMode },
    { label: 'Hub Connection', value: status.connection },
    ...failureFact('Hub Connection Error', status.hubError),
  ];
}

function failureFact(label: string, message: string | null): Fact[] {
  return message ? [{ label, value: message, wide: true, alert: true }] : [];
}
