// A till that never stops scanning. On a thread of its own, it is not held up by what the benchmark itself parses.
import assert from 'node:assert/strict';
import { setTimeout as pause } from 'node:timers/promises';
import { parentPort, workerData } from 'node:worker_threads';
import { createDesktopBridge } from '#common/bridge/desktop-bridge';
import { SocketTransport } from '#hosts/browser/page/socket-transport';
import { connectToHost } from '#tests/support/computer';
import { Dice } from '../dice.ts';

const SCAN_INTERVAL_MS = 5;

const { address, barcodes }: { address: string; barcodes: string[] } = workerData;
const transport = new SocketTransport();
connectToHost(transport, address, { message: () => undefined, closed: () => process.exit() });
const { pos } = createDesktopBridge(transport);
const dice = new Dice();

// Any message asks for the longest wait since the last one. It is answered after a scan, so that none is left out.
let isAsked = false;
parentPort?.on('message', () => (isAsked = true));

for (let longestWait = 0; ; await pause(SCAN_INTERVAL_MS)) {
  const scannedAt = performance.now();
  assert.ok(await pos.lookupBarcode(dice.pick(barcodes)));
  longestWait = Math.max(longestWait, performance.now() - scannedAt);
  if (isAsked) {
    parentPort?.postMessage(longestWait);
    isAsked = false;
    longestWait = 0;
  }
}
