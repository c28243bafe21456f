// Loaded ahead of the application by the memory group. It notes the most memory that the core's process held.
// It is JavaScript, or the core would load Node's TypeScript support for its sake.
import fs from 'node:fs';
import { isMainThread } from 'node:worker_threads';

const reportFile = process.env['ORMIDA_BENCH_PEAK_FILE'];

if (reportFile && isMainThread && process.argv[1]?.includes('core-process')) {
  // Sampled, since the system's own peak figure is inherited from the parent process.
  let peakBytes = 0;
  setInterval(() => (peakBytes = Math.max(peakBytes, process.memoryUsage.rss())), 50).unref();
  process.on('exit', () => fs.writeFileSync(reportFile, String(peakBytes)));
}
