/**
 * The core's output. Warnings and errors also reach the runtime log, which captures the console.
 * Informational lines are printed only when ORMIDA_DEBUG is set.
 */
export const log = {
  get isDebugEnabled(): boolean {
    return Boolean(process.env['ORMIDA_DEBUG']);
  },

  debug(message: string, ...details: unknown[]): void {
    if (log.isDebugEnabled) {
      console.debug(message, ...details);
    }
  },

  info(message: string, ...details: unknown[]): void {
    if (log.isDebugEnabled) {
      console.info(message, ...details);
    }
  },

  warn(message: string, ...details: unknown[]): void {
    console.warn(message, ...details);
  },

  error(message: string, ...details: unknown[]): void {
    console.error(message, ...details);
  },
};
