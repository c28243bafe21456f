import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { RuntimeLogService } from '#core/logging/runtime-log-service';
import { startDesktopCore, type StartOutcome } from '#core/main/desktop-core';
import { forgetInstances } from '#core/platform/single-instance';
import { TestHost } from './test-host.ts';

/** A real core in this process. One runs at a time; a second computer is a process of its own. */
export class TestShop {
  /** The application-data folder. */
  folder = '';
  private runningHost: TestHost | undefined;

  get host(): TestHost {
    if (!this.runningHost) {
      throw new Error('The shop is not running.');
    }
    return this.runningHost;
  }

  get bridge(): DesktopBridge {
    return this.host.bridge;
  }

  /** Starts on the folder of the last run unless given another. */
  start(folder = this.folder): Promise<StartOutcome> {
    this.folder = folder;
    this.runningHost = new TestHost(folder);
    return startDesktopCore(this.runningHost.platform, this.runningHost);
  }

  async stop(): Promise<void> {
    if (this.runningHost) {
      await this.runningHost.quit();
      this.runningHost = undefined;
      RuntimeLogService.getInstance().removeAutomaticCapture();
      forgetInstances();
    }
  }

  async restart(): Promise<StartOutcome> {
    await this.stop();
    return this.start();
  }
}
