import { signal } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { requireGroup } from './desktop-bridge';

/** The base of a client of one bridge group. */
export abstract class GroupClient<Group extends keyof DesktopBridge> {
  protected abstract readonly group: Group;
  /** What every operation fails with in a page without the desktop core. */
  protected abstract readonly missingMessage: string;

  protected get api(): DesktopBridge[Group] {
    return requireGroup(this.group, this.missingMessage);
  }
}

/** A client whose longer operations share one loading flag. */
export abstract class LoadingClient<Group extends keyof DesktopBridge> extends GroupClient<Group> {
  private readonly waiting = signal(false);

  readonly loading = this.waiting.asReadonly();

  protected async whileLoading<Answer>(call: (api: DesktopBridge[Group]) => Promise<Answer>): Promise<Answer> {
    const api = this.api;
    this.waiting.set(true);
    try {
      return await call(api);
    } finally {
      this.waiting.set(false);
    }
  }
}
