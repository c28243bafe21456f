import { once } from 'node:events';
import http from 'node:http';
import { setTimeout as pause } from 'node:timers/promises';
import { expect, it, onTestFinished } from 'vitest';
import { useShop } from '#tests/support/shop';
import { postToCloud } from './cloud-request.ts';

useShop();

it('lets a logo take its time on a slow line, but waits no longer for a service that is silent', async () => {
  const slowService = http.createServer(async (request, response) => {
    await once(request.resume(), 'end');
    await pause(300);
    response.end();
  });
  onTestFinished(() => void slowService.close());
  await once(slowService.listen(0, '127.0.0.1'), 'listening');
  const address = slowService.address();
  const url = `http://127.0.0.1:${typeof address === 'object' ? address?.port : ''}`;
  const send = (logo: string) => postToCloud({ url, credential: 'token', body: { logo }, timeoutMs: 100 });

  expect(await send('x'.repeat(1_000_000))).toMatchObject({ ok: true });
  await expect(send('')).rejects.toThrow('The cloud service did not answer in time.');
});
