// Runs in the page before the screens do, as the preload script does in the installed application.
import { createDesktopBridge, pageGlobals } from '#common/bridge/desktop-bridge';
import { halvesOf, type HostMessage, RUN_KEY, SOCKET_PATH } from '../page-protocol.ts';
import { silenceBrowserKeys } from './browser-keys.ts';
import { ChooserDialog } from './chooser-dialog.ts';
import { element, HostDialog } from './host-dialog.ts';
import { SocketTransport } from './socket-transport.ts';

const TOKEN_KEY = 'ormida.host.token';
const RECONNECT_DELAY_MS = 400;
const STAGES_WITHOUT_A_DATABASE = [
  'CLOSING_DATABASE',
  'RESTORING',
  'OPENING_DATABASE',
  'RUNNING_MIGRATIONS',
  'VERIFYING',
  'RECOVERING',
];

const { run: runId = '', environment } = document.currentScript?.dataset ?? {};

// First of all key listeners, since the host's dialogs let no later one hear a key.
silenceBrowserKeys(environment === 'DEVELOPMENT');

const transport = new SocketTransport();
const chooser = new ChooserDialog((step) => transport.post({ type: 'chooser', step }));
const notice = new HostDialog(() => undefined);
let token = takeTokenFromAddress() ?? localStorage.getItem(TOKEN_KEY) ?? '';
let isRelaunching = false;
let isRestoring = false;

/** Any web page can lead here with a token of its own, so it is stored only once it has opened the connection. */
function takeTokenFromAddress(): string | null {
  const token = new URLSearchParams(location.search).get('token');
  history.replaceState(null, '', location.pathname + location.hash);
  return token;
}

/** A signed-in session belongs to one run of the core, as it would to one window. */
function dropSessionOfEarlierRun(): void {
  if (sessionStorage.getItem(RUN_KEY) !== runId) {
    sessionStorage.clear();
    sessionStorage.setItem(RUN_KEY, runId);
  }
}

function onHostMessage(message: HostMessage): void {
  if (message.type === 'hello' && message.runId !== runId) {
    location.replace('/');
  } else if (message.type === 'hello') {
    localStorage.setItem(TOKEN_KEY, token);
    notice.close();
  } else if (message.type === 'chooser') {
    chooser.show(message.view);
  } else if (message.type === 'relaunching') {
    isRelaunching = true;
  }
}

function onConnectionLost(): void {
  const stored = localStorage.getItem(TOKEN_KEY);
  if (stored && stored !== token) {
    token = stored;
    return connect();
  }
  isRestoring = false;
  chooser.show(null);
  if (isRelaunching) {
    notice.show('Ormida ERP is restarting', element('p', {}, 'This window comes back by itself in a moment.'));
  } else {
    const advice = 'Trying again. If Ormida ERP was stopped, start it and open the address that it prints.';
    notice.show('Connection to Ormida ERP lost', element('p', {}, advice));
  }
  setTimeout(connect, RECONNECT_DELAY_MS);
}

function connect(): void {
  const { pass, countersign } = halvesOf(token);
  const socket = new WebSocket(`ws://${location.host}${SOCKET_PATH}?token=${encodeURIComponent(pass)}`);
  transport.connect(socket, countersign, { message: onHostMessage, closed: onConnectionLost });
}

dropSessionOfEarlierRun();
connect();

const bridge = createDesktopBridge(transport);
Object.assign(window, pageGlobals(bridge));
bridge.database.onRestoreProgress(({ stage }) => (isRestoring = STAGES_WITHOUT_A_DATABASE.includes(stage)));
window.addEventListener('beforeunload', (event) => isRestoring && event.preventDefault());
window.addEventListener('focus', () => transport.post({ type: 'focused' }));
