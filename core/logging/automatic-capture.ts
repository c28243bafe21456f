/*
 * Turns console warnings, console errors and process failures into inputs for a recorder. Each
 * installer hooks itself in and returns the function that takes the same hook out, so the caller
 * has to keep that function.
 */
import { messageOf } from '#common/failure-text';
import { type RuntimeLogInput, type RuntimeLogLevel, splitLogTag } from '#common/runtime-log';
import { serializeDetails } from './redaction.ts';

const CORE_MODULE = 'Main Process';

type Recorder = (input: RuntimeLogInput) => void;

function consoleEntry(level: RuntimeLogLevel, args: unknown[]): RuntimeLogInput {
  const error = args.find((argument) => argument instanceof Error);
  const text = args.find((argument) => typeof argument === 'string');
  const message = text ?? error?.message ?? args.map(serializeDetails).join(' ');
  // The details leave out the first argument, whichever one became the message. With (failure,
  // 'Sync failed') the message is "Sync failed", the details hold that text again, and the failure
  // survives through its stack.
  return {
    level,
    source: 'MAIN',
    module: splitLogTag(message).tag || CORE_MODULE,
    message,
    details: args.length > 1 ? args.slice(1) : undefined,
    stack: error?.stack,
  };
}

function failureEntry(failure: unknown): RuntimeLogInput {
  const evidence = failure instanceof Error ? { stack: failure.stack } : { details: failure };
  return { level: 'ERROR', source: 'MAIN', module: CORE_MODULE, message: messageOf(failure), ...evidence };
}

/** Answers the function that takes the capture out again. */
export function installConsoleCapture(record: Recorder): () => void {
  // The wrappers call these saved functions. Calling console.error inside its own replacement
  // would recurse without end.
  const { error, warn } = console;
  console.error = (...args: unknown[]) => {
    error(...args);
    record(consoleEntry('ERROR', args));
  };
  console.warn = (...args: unknown[]) => {
    warn(...args);
    record(consoleEntry('WARN', args));
  };
  return () => Object.assign(console, { error, warn });
}

/** An uncaught exception is only observed. For a rejection the entry is the whole handling: the core runs on. */
export function installProcessCapture(record: Recorder): () => void {
  // One function serves both events and both removals, because process.off finds a listener by
  // identity.
  const recordFailure = (failure: unknown) => record(failureEntry(failure));
  process.on('uncaughtExceptionMonitor', recordFailure);
  process.on('unhandledRejection', recordFailure);
  return () => {
    process.off('uncaughtExceptionMonitor', recordFailure);
    process.off('unhandledRejection', recordFailure);
  };
}
