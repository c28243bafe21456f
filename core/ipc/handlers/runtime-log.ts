/*
 * Connects the runtime log to the registry: one channel takes entries in, and the 'logs' group
 * reads, summarises, clears and exports them. A separate 'application' group reports versions.
 */
import { LOG_WRITE_CHANNEL } from '#common/bridge/channels';
import type { RuntimeLogInput } from '#common/runtime-log';
import { RuntimeLogService } from '#core/logging/runtime-log-service';
import { getPlatform } from '#core/platform/platform';
import { HandlerRegistry } from '../handler-registry.ts';

export function registerRuntimeLogIpcHandlers(): void {
  const registry = HandlerRegistry.getInstance();
  const runtimeLog = RuntimeLogService.getInstance();

  // Entries are registered with listen and not as part of a handled group like the requests below.
  registry.listen(LOG_WRITE_CHANNEL, (input: RuntimeLogInput) => runtimeLog.record(input));
  registry.handleGroup('logs', {
    list: (query) => runtimeLog.list(query),
    summary: (since) => runtimeLog.summary(since),
    clear: () => runtimeLog.clear(),
    export: () => runtimeLog.exportLogs(),
  });
  registry.handleGroup('application', {
    getRuntimeInfo() {
      // Read on each request, not at registration.
      const { appVersion, shell } = getPlatform();
      return {
        appVersion,
        platform: process.platform,
        shellVersion: shell.version,
        pageEngineVersion: shell.pageEngineVersion,
        runtimeVersion: process.versions.node,
      };
    },
  });
}
