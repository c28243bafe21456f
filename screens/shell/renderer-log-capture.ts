import { type RuntimeLogInput, splitLogTag } from '#common/runtime-log';
import { desktopBridge } from '#screens/shared/clients/desktop-bridge';

const DEFAULT_MODULE = 'Renderer';

let installed = false;

/** Copies the window's console errors and warnings and its uncaught failures into the core's runtime log. */
export function rendererLogCapture(): void {
  if (installed || typeof window === 'undefined') {
    return;
  }
  installed = true;
  captureConsole('error', 'ERROR');
  captureConsole('warn', 'WARN');
  window.addEventListener('error', ({ message, error }) => sendUncaught(message || 'Unhandled renderer error', error));
  window.addEventListener('unhandledrejection', ({ reason }) =>
    sendUncaught(reason instanceof Error ? reason.message : render(reason), reason),
  );
}

function captureConsole(method: 'error' | 'warn', level: RuntimeLogInput['level']): void {
  const original = console[method].bind(console);
  console[method] = (...values: unknown[]) => {
    original(...values);
    const error = values.find((value) => value instanceof Error);
    const message = values.find((value) => typeof value === 'string') ?? error?.message ?? values.map(render).join(' ');
    const details = values.length > 1 ? values.slice(1).map(render).join(' | ') : undefined;
    send({ level, module: splitLogTag(message).tag || DEFAULT_MODULE, message, details, stack: error?.stack });
  };
}

function sendUncaught(message: string, cause: unknown): void {
  send({ level: 'ERROR', module: DEFAULT_MODULE, message, stack: cause instanceof Error ? cause.stack : undefined });
}

function send(entry: Omit<RuntimeLogInput, 'source'>): void {
  desktopBridge()?.logs.write({ ...entry, source: 'RENDERER' });
}

function render(value: unknown): string {
  if (value instanceof Error) {
    return `${value.name}: ${value.message}`;
  }
  if (typeof value === 'string') {
    return value;
  }
  try {
    return JSON.stringify(value) ?? String(value);
  } catch {
    return Object.prototype.toString.call(value);
  }
}
