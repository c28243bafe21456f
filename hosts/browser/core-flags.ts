/** Node sizes itself for a server, but a till has little memory and runs all day. */
export const CORE_FLAGS = [
  // Garbage would pile up to several times what is in use.
  '--max-semi-space-size=2',
  '--heap-growing-percent=30',
  // Each background thread keeps the most memory it ever needed, and the middle compiler needs tens of megabytes.
  '--v8-pool-size=1',
  '--no-maglev',
];
