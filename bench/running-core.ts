import path from 'node:path';
import { RuntimeLogService } from '#core/logging/runtime-log-service';
import { startDesktopCore } from '#core/main/desktop-core';
import { forgetInstances } from '#core/platform/single-instance';
import { CloudTemplateSyncService } from '#core/templates/cloud-template-sync-service';
import { type Provisioning, provisionInstallation } from '#hosts/provisioning/provision';
import { untilSettled } from '#tests/support/network';
import { TestHost } from '#tests/support/test-host';

/** Like the real hosts, it gives the computer its identity and runs the embedded cloud service. */
class ProvisioningHost extends TestHost {
  provisioning: Provisioning | undefined;

  override async whenReady(): Promise<void> {
    this.provisioning = await provisionInstallation(this);
  }
}

/** Runs the work against a core in this process, with the virtual printers. */
export async function withCore<Result>(folder: string, work: (core: TestHost) => Promise<Result>): Promise<Result> {
  process.env['ORMIDA_SPOOL_DIR'] = path.join(folder, 'spool');
  const host = new ProvisioningHost(folder);
  try {
    if ((await startDesktopCore(host.platform, host)) !== 'RUNNING') {
      throw new Error(`The shop did not start. ${host.errorBoxes.join('\n')}`);
    }
    await endOfStartUp(host);
    return await work(host);
  } finally {
    await host.quit();
    await host.provisioning?.stop();
    RuntimeLogService.getInstance().removeAutomaticCapture();
    forgetInstances();
  }
}

/** What a start does in the background must not fall into a measurement. */
async function endOfStartUp(host: TestHost): Promise<void> {
  await CloudTemplateSyncService.getInstance().sync('STARTUP');
  if (await host.bridge.activation.getInstallationMode()) {
    await untilSettled(host);
  }
}
