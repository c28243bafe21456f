import { CloudTemplateSyncService } from '#core/templates/cloud-template-sync-service';

/** Started once the window exists and never waited for: the till must not depend on the network. */
export function startBackgroundServices(): void {
  void CloudTemplateSyncService.getInstance().sync('STARTUP');
}

export function requestSync(_reason: 'FOCUS' | 'RESUME'): void {}

export async function stopBackgroundServices(): Promise<void> {}
