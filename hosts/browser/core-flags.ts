/**
 * Node sizes itself for a server: it lets garbage pile up to several times what is in use, and each of its helper
 * threads keeps the memory it once needed. A till has little memory and runs all day.
 */
export const CORE_FLAGS = ['--max-semi-space-size=2', '--heap-growing-percent=30', '--v8-pool-size=1'];
