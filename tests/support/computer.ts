import { type ChildProcess, fork, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import path from 'node:path';
import { createDesktopBridge, type DesktopBridge } from '#common/bridge/desktop-bridge';
import { accountEntry, HAS_ACCOUNT_STORE } from '#core/platform/key-vault';
import { userDataFolder } from '#core/platform/platform';
import { type SocketListener, SocketTransport } from '#hosts/browser/page/socket-transport';
import { RELAUNCH_EXIT_CODE } from '#hosts/browser/launcher-protocol';
import { halvesOf, type HostMessage, SOCKET_PATH } from '#hosts/browser/page-protocol';
import { browserHostEntry } from '../../scripts/builds.ts';
import { temporaryFolder } from './temporary-folder.ts';

const LAUNCHER = browserHostEntry();

function secretsIn(address: string): ReturnType<typeof halvesOf> {
  return halvesOf(new URL(address).searchParams.get('token') ?? '');
}

/** Opens the host's socket as its page would. Node's WebSocket takes headers where a browser's takes protocols. */
export function openHostSocket(address: string, origin = new URL(address).origin): WebSocket {
  const { host } = new URL(address);
  const { pass } = secretsIn(address);
  return Reflect.construct(WebSocket, [`ws://${host}${SOCKET_PATH}?token=${pass}`, { headers: { origin } }]);
}

export function connectToHost(transport: SocketTransport, address: string, listener: SocketListener): void {
  transport.connect(openHostSocket(address), secretsIn(address).countersign, listener);
}

/** How a host is started, and how a test reaches its core as a page would. */
export interface TestedHost {
  /** The core as a page sees it, without a page. It stays valid over restarts. */
  readonly bridge: DesktopBridge;
  /** What is picked in the dialogs that calls on `bridge` open. */
  readonly dialogAnswers: string[];
  launch(env: NodeJS.ProcessEnv): ChildProcess;
  /** Connects `bridge`. Answers the id of the core's run. */
  connect(address: string): Promise<string>;
}

class BrowserHost implements TestedHost {
  private readonly transport = new SocketTransport();
  readonly bridge = createDesktopBridge(this.transport, { debug: () => undefined });
  readonly dialogAnswers: string[] = [];

  launch(env: NodeJS.ProcessEnv): ChildProcess {
    return fork(LAUNCHER, { env, execArgv: [], detached: true, stdio: ['ignore', 'pipe', 'pipe', 'ipc'] });
  }

  connect(address: string): Promise<string> {
    return new Promise((resolve, reject) => {
      const message = (received: HostMessage) => {
        if (received.type === 'hello') {
          resolve(received.runId);
        } else if (received.type === 'chooser' && received.view) {
          this.answerDialog(received.view.asksToReplace ? received.view.name : this.dialogAnswers.shift());
        }
      };
      const closed = () => reject(new Error('Not connected.'));
      connectToHost(this.transport, address, { message, closed });
    });
  }

  private answerDialog(name: string | undefined): void {
    this.transport.post({ type: 'chooser', step: name ? { action: 'choose', name } : { action: 'cancel' } });
  }
}

/** Answers once the process has ended and all of its output is read. */
async function exitCodeOf(child: ChildProcess): Promise<number | null> {
  const outputs = [child.stdout, child.stderr].map((output) => output && once(output, 'close'));
  const [[exitCode]] = await Promise.all([once(child, 'exit'), ...outputs]);
  return exitCode;
}

function killWithChildren(pid: number): void {
  if (process.platform === 'win32') {
    spawnSync('taskkill', ['/F', '/T', '/PID', String(pid)], { stdio: 'ignore' });
  } else {
    // The launcher leads a process group.
    process.kill(-pid, 'SIGKILL');
  }
}

/** The whole application as real processes, with an application-data folder and virtual printers of its own. */
export class Computer {
  readonly folder: string;
  readonly userData: string;
  readonly spoolFolder: string;
  /** Settings for the next start. Undefined takes one away. */
  readonly env: NodeJS.ProcessEnv;
  readonly bridge: DesktopBridge;
  readonly dialogAnswers: string[];
  address = '';
  output = '';
  /** Changes with every start of the core. */
  runId = '';
  private readonly host: TestedHost;
  private launcher: ChildProcess | undefined;
  private exited: Promise<number | null> = Promise.resolve(null);

  constructor(env: NodeJS.ProcessEnv = {}, folder = temporaryFolder(), host: TestedHost = new BrowserHost()) {
    this.host = host;
    this.folder = folder;
    this.userData = userDataFolder(folder, 'LIVE');
    this.spoolFolder = path.join(folder, 'spool');
    this.bridge = host.bridge;
    this.dialogAnswers = host.dialogAnswers;
    this.env = {
      ORMIDA_PORT: '0',
      ORMIDA_WINDOW: 'none',
      ORMIDA_SPOOL_DIR: this.spoolFolder,
      ORMIDA_DISCOVERY_ADDRESS: '127.255.255.255',
      OPENAI_API_KEY: undefined,
      ...env,
    };
  }

  /** Fails with the output when the application ends instead. A later start keeps the port. */
  async start(): Promise<this> {
    const env = { ...process.env, ...this.env, ORMIDA_APP_DATA: this.folder };
    const launcher = this.host.launch(env);
    this.launcher = launcher;
    this.exited = exitCodeOf(launcher);
    // The browser host's launcher starts the core again by itself; for an installed application the system does it.
    void this.exited.then((exitCode) => (exitCode === RELAUNCH_EXIT_CODE ? this.start() : undefined));
    this.output = '';
    this.address = await new Promise((resolve, reject) => {
      const read = (data: Buffer) => {
        this.output += data;
        const address = /Ormida ERP is running at (\S+)\n/.exec(this.output)?.[1];
        if (address) {
          resolve(address);
        }
      };
      launcher.stdout?.on('data', read);
      launcher.stderr?.on('data', read);
      void this.exited.then((exitCode) => reject(new Error(`Ended with code ${exitCode}.\n${this.output}`)));
    });
    this.env['ORMIDA_PORT'] = new URL(this.address).port;
    await this.connect();
    return this;
  }

  /** Also needed after the application has relaunched itself. */
  async connect(): Promise<void> {
    this.runId = await this.host.connect(this.address);
  }

  /** An orderly quit. Answers the exit code. */
  stop(): Promise<number | null> {
    if (process.platform === 'win32') {
      this.launcher?.send('quit', () => undefined);
    } else {
      this.launcher?.kill('SIGTERM');
    }
    return this.exited;
  }

  /** As a crash: no process gets to finish anything. */
  async kill(): Promise<void> {
    const { pid, exitCode, signalCode } = this.launcher ?? {};
    if (pid && exitCode === null && signalCode === null) {
      killWithChildren(pid);
    }
    await this.exited;
  }

  async restart(): Promise<this> {
    await this.stop();
    return this.start();
  }

  async discard(): Promise<void> {
    await this.kill();
    if (HAS_ACCOUNT_STORE) {
      accountEntry(this.userData).deletePassword();
    }
    fs.rmSync(this.folder, { recursive: true, force: true, maxRetries: 5 });
  }
}
