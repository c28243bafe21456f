import type { RuntimeEnvironment } from '#common/runtime-log';

/** The exit code with which the core's process asks to be started again. */
export const RELAUNCH_EXIT_CODE = 75;

export interface CoreSettings {
  environment: RuntimeEnvironment;
  port: number;
  token: string;
}

export type LauncherMessage =
  | { type: 'start'; settings: CoreSettings }
  /** Answers "ready". It comes with the server that listens at the pages' port, or says why there is none. */
  | { type: 'door'; problem?: string }
  | { type: 'door-kept' }
  | { type: 'window-closed' }
  | { type: 'quit' };

export type CoreMessage =
  | { type: 'ready' }
  | { type: 'listening'; port: number }
  /** Hands the server back before a relaunch. */
  | { type: 'door' }
  | { type: 'show-window' }
  | { type: 'error-box'; title: string; text: string };
