/**
 * Defines the shapes in which log messages are handed in, kept, queried and summed up, and splits
 * a bracketed area tag off a message. An input may leave out its module and carry details of any
 * type, whereas an entry has a module and holds details as text or null.
 */
export type RuntimeEnvironment = 'LIVE' | 'DEVELOPMENT';
export type RuntimeLogLevel = 'ERROR' | 'WARN' | 'INFO';
export type RuntimeLogSource = 'MAIN' | 'RENDERER';

export interface RuntimeLogInput {
  level: RuntimeLogLevel;
  source: RuntimeLogSource;
  module?: string | null;
  message: string;
  details?: unknown;
  stack?: string | null;
}

export interface RuntimeLogEntry {
  id: string;
  timestamp: number;
  level: RuntimeLogLevel;
  source: RuntimeLogSource;
  module: string;
  message: string;
  details: string | null;
  stack: string | null;
  appVersion: string;
  environment: RuntimeEnvironment;
}

export interface RuntimeLogQuery {
  level?: RuntimeLogLevel | 'ALL';
  search?: string;
  limit?: number;
}

export interface RuntimeLogSummary {
  errors: number;
  warnings: number;
  latestAt: number | null;
}

export interface SupportLogExport {
  cancelled: boolean;
  filePath: string | null;
}

export interface RuntimeInfo {
  appVersion: string;
  platform: string;
  shellVersion: string;
  pageEngineVersion: string;
  runtimeVersion: string;
}

/**
 * Anchored at the start and not global, so just the first tag comes off: "[A] [B] x" gives "A" and
 * "[B] x". Empty brackets do not match and stay in the text.
 */
const LEADING_TAG = /^\s*\[([^\]]+)\]\s*/;

/** Splits "[Hub] Connection lost" into its area and its sentence. The tag is empty when there is none. */
export function splitLogTag(message: string): { tag: string; text: string } {
  const tag = LEADING_TAG.exec(message)?.[1]?.trim() ?? '';
  return { tag, text: message.replace(LEADING_TAG, '') };
}
