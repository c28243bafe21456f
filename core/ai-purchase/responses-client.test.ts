/*
 * Holds the client to its limit on silence with a local server that answers one key in slow pieces
 * and never answers the other.
 */
import { once } from 'node:events';
import http from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, onTestFinished, vi } from 'vitest';
import { requestOutputText } from './responses-client.ts';

/**
 * Far larger than one piece of 65,536 characters, so the body goes out in 77 writes.
 */
const LARGE_BILL = 'x'.repeat(5_000_000);

it('gives up a service that is silent, but lets a slow line take its time', async () => {
  const server = http.createServer(async (request, response) => {
    await once(request.resume(), 'end');
    if (request.headers.authorization === 'Bearer slow') {
      // Five pauses of 200 ms add up to a second, beyond the limit of 600 ms, yet no single gap
      // reaches it.
      for (const piece of ['{', '"output_text"', ':', '"Bill"', '}']) {
        response.write(piece);
        await pause(200);
      }
      response.end();
    }
  });
  onTestFinished(() => {
    vi.unstubAllEnvs();
    server.closeAllConnections();
    server.close();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = server.address();
  vi.stubEnv('OPENAI_BASE_URL', `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`);

  expect(await requestOutputText(LARGE_BILL, 'slow', 600)).toBe('Bill');
  await expect(requestOutputText(LARGE_BILL, 'silent', 600)).rejects.toThrow(
    'OpenAI did not answer within 0.6 seconds.',
  );
});
