import type { RuntimeEnvironment } from '#common/runtime-log';

/** The exit code with which the core's process asks to be started again. */
export const RELAUNCH_EXIT_CODE = 75;

export interface CoreSettings {
  environment: RuntimeEnvironment;
  port: number;
  token: string;
}

export type LauncherMessage = { type: 'start'; settings: CoreSettings } | { type: 'window-closed' } | { type: 'quit' };

export type CoreMessage =
  { type: 'listening'; port: number } | { type: 'show-window' } | { type: 'error-box'; title: string; text: string };
