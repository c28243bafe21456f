/**
 * Node sizes its heap for a server, and lets garbage pile up to several times what is in use. A till has little memory
 * and runs all day, so the core collects sooner.
 */
export const CORE_FLAGS = ['--max-semi-space-size=4', '--heap-growing-percent=50'];
