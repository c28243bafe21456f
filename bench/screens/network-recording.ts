import type { Page } from '@playwright/test';

interface PageInternals {
  delegate: { _mainFrameSession: { _client: { send(method: string): Promise<unknown> } } };
}

/**
 * Playwright has Chromium copy every socket message to it, which no user's window does and which adds seconds to a
 * large answer. It offers no switch, so this reaches into its own session.
 */
export async function stopNetworkRecording(page: Page): Promise<void> {
  const connection: { toImpl(page: Page): PageInternals } = Reflect.get(page, '_connection');
  await connection.toImpl(page).delegate._mainFrameSession._client.send('Network.disable');
}
