/** The PowerShell scripts in ./scripts. */
export type SpoolerScript = 'send-raw' | 'list-printers' | 'printer-state';

/** A script's inputs travel only in the environment, so a printer's name can never become script text. */
export interface ScriptVariables {
  ORMIDA_PRINTER_NAME?: string;
  ORMIDA_ZPL_PATH?: string;
  ORMIDA_USE_PAGE_LIFECYCLE?: 'true' | 'false';
}

export interface ProcessAnswer {
  success: boolean;
  code: string;
  message: string;
  errors: string[];
  /** The trimmed standard output. */
  output: string;
}

/** What the spooler needs of the operating system. */
export interface SpoolerHost {
  isWindows(): boolean;
  spawnPowerShell(script: SpoolerScript, variables: ScriptVariables, timeoutMs: number): Promise<ProcessAnswer>;
}

const PROCESS_FAILURES = {
  SPOOLER_START_FAILED: 'Unable to start the Windows RAW spooler.',
  SPOOLER_REJECTED: 'Windows rejected the RAW print job.',
  SPOOLER_TIMEOUT: 'Windows printing timed out.',
};

export function processOutput(output: string): ProcessAnswer {
  return { success: true, code: 'OK', message: 'OK', errors: [], output };
}

export function processFailure(code: keyof typeof PROCESS_FAILURES, detail = ''): ProcessAnswer {
  return { success: false, code, message: PROCESS_FAILURES[code], errors: detail ? [detail] : [], output: '' };
}
