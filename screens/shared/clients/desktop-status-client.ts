import { Injectable } from '@angular/core';
import type { DatabaseStatus } from '#common/database/maintenance';
import type { RuntimeInfo } from '#common/runtime-log';
import { desktopBridge } from './desktop-bridge';

@Injectable({ providedIn: 'root' })
export class DesktopStatusClient {
  get desktopAvailable(): boolean {
    return desktopBridge() !== undefined;
  }

  async getDatabaseStatus(): Promise<DatabaseStatus | null> {
    return desktopBridge()?.database.getStatus() ?? null;
  }

  async getRuntimeInfo(): Promise<RuntimeInfo | null> {
    return desktopBridge()?.application.getRuntimeInfo() ?? null;
  }
}
