import { afterEach, expect, test, vi } from 'vitest';
import { rendererLogCapture } from './renderer-log-capture';

afterEach(() => void vi.unstubAllGlobals());

test('console failures and uncaught ones reach the log once, under the tag of their message', () => {
  const write = vi.fn();
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  vi.stubGlobal('console', { error: () => {}, warn: () => {} });
  vi.stubGlobal('ormidaDesktop', { logs: { write } });
  rendererLogCapture();
  rendererLogCapture();

  const failure = new Error('Bill was not found.');
  const circular: Record<string, unknown> = {};
  circular['self'] = circular;
  console.error('[Till] Unable to reprint.', failure);
  console.warn('Slow answer', { ms: 900 }, circular);
  page.dispatchEvent(Object.assign(new Event('unhandledrejection'), { reason: 'Timed out' }));

  expect(write.mock.calls.flat()).toMatchObject([
    { level: 'ERROR', module: 'Till', details: 'Error: Bill was not found.', stack: failure.stack },
    { level: 'WARN', module: 'Renderer', message: 'Slow answer', details: '{"ms":900} | [object Object]' },
    { level: 'ERROR', module: 'Renderer', message: 'Timed out', stack: undefined },
  ]);
});
