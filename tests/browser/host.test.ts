import { once } from 'node:events';
import fs from 'node:fs';
import http from 'node:http';
import path from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { WebSocketServer } from 'ws';
import { writeJsonAtomically } from '#core/platform/atomic-file';
import { findBrowser } from '#hosts/browser/find-browser';
import { answerFileDialog, expect, test, type WithBridge } from '../support/application.ts';
import { Computer, openHostSocket } from '../support/computer.ts';
import { setUpComputer } from '../support/sign-in.ts';
import { stockUnits } from '../support/till.ts';

function opens(socket: WebSocket): Promise<boolean> {
  return new Promise((resolve) => {
    socket.onopen = () => resolve(true);
    socket.onerror = () => resolve(false);
  });
}

async function statusOf(address: string, urlPath: string, host?: string): Promise<number> {
  const { hostname, port } = new URL(address);
  const [response] = await once(http.get({ hostname, port, path: urlPath, headers: host ? { host } : {} }), 'response');
  response.resume();
  return response.statusCode;
}

/** Gives the computer a window that needs no display, and answers how to reach its browser. */
function openableWindow(computer: Computer, profile: string, displayFlag: string) {
  // The browser chooses the port and writes it down.
  const flags = `${displayFlag} --remote-debugging-port=0`;
  const portFile = path.join(computer.userData, profile, 'DevToolsActivePort');
  fs.writeFileSync(path.join(computer.folder, 'chromium'), `#!/bin/sh\nexec "${findBrowser()}" ${flags} "$@"`, {
    mode: 0o755,
  });
  computer.env['PATH'] = `${computer.folder}${path.delimiter}${process.env['PATH']}`;
  const ask = async (command: string) => {
    const [port] = fs.readFileSync(portFile, 'utf8').split('\n');
    return fetch(`http://127.0.0.1:${port}/json/${command}`, { method: 'PUT' });
  };
  const pages = async () => {
    const targets: { type: string; id: string; url: string }[] = await (await ask('list')).json();
    return targets.filter(({ type }) => type === 'page');
  };
  return { ask, pages: () => pages().catch(() => []) };
}

test('lets in only its own page, and outlives a malformed message', async ({ computer, page }) => {
  const { address } = computer;
  expect(await opens(openHostSocket(address.replace(/token=.*/, 'token=guess')))).toBe(false);
  expect(await opens(openHostSocket(address, 'http://shop.example'))).toBe(false);
  expect(await statusOf(address, '/', 'shop.example')).toBe(403);
  for (const escape of ['/../../package.json', '/..%2f..%2fpackage.json', '/%00', '/%', '//']) {
    expect(await statusOf(address, escape), escape).toBe(404);
  }

  const socket = openHostSocket(address);
  expect(await opens(socket)).toBe(true);
  for (const text of ['{', 'null', '{"type":"request"}', '{"type":"send","channel":"runtime-log:write"}']) {
    socket.send(text);
  }
  socket.close();

  await page.goto(address);
  const status = await page.evaluate(() => (globalThis as WithBridge).ormidaDesktop.database.getStatus());
  expect(status).toMatchObject({ initialized: true, environment: 'LIVE' });
  expect(page.url()).not.toContain('token');

  // As a link on any web page could lead here.
  await page.goto(address.replace(/token=.*/, 'token=guess'));
  await expect(page.getByRole('button', { name: 'Create Admin & Continue' })).toBeVisible();
});

test('long answers reach the page whole, also two at once', async ({ computer, page }) => {
  await setUpComputer(computer);
  await stockUnits(computer, 'Socks', 50, 2050);
  await page.goto(computer.address);
  const distinctJobs = await page.evaluate(async () => {
    const { barcodeCenter } = (globalThis as WithBridge).ormidaDesktop;
    const answers = await Promise.all([barcodeCenter.getQueue(), barcodeCenter.getQueue()]);
    return answers.map(({ data }) => new Set(data?.map(({ id }) => id)).size);
  });
  expect(distinctJobs).toEqual([2050, 2050]);
});

test('a second start and a taken port each end with one sentence', async ({ computer, newComputer }) => {
  await expect(new Computer({}, computer.folder).start()).rejects.toThrow(/code 0\.\nOrmida ERP is already running\./);
  const port = computer.env['ORMIDA_PORT'];
  await expect(newComputer({ ORMIDA_PORT: port }).start()).rejects.toThrow(`Port ${port} is in use by another program`);

  expect(await computer.stop()).toBe(0);
  expect(fs.readdirSync(path.join(computer.userData, 'database'))).toEqual(['ormida.db']);
});

test('the port stays taken while the core restarts', async ({ computer }) => {
  const { hostname, port } = new URL(computer.address);
  const { runId } = computer;
  await computer.bridge.database.factoryReset({ confirmation: 'RESET' });
  let wasFree = false;
  await expect(async () => {
    const intruder = http.createServer();
    intruder.listen(Number(port), hostname);
    wasFree ||= await once(intruder, 'listening').then(
      () => true,
      () => false,
    );
    intruder.close();
    await computer.connect();
    expect(computer.runId).not.toBe(runId);
  }).toPass({ intervals: [20] });
  expect(wasFree).toBe(false);
});

test('a page left open is not taken over by another program at its port, and returns with the next start', async ({
  computer,
  page,
  context,
}) => {
  await page.goto(computer.address);
  await expect(page.getByRole('button', { name: 'Create Admin & Continue' })).toBeVisible();
  await computer.stop();

  const received: string[] = [];
  let greetings = 0;
  const intruder = http.createServer((request, response) => {
    received.push(`GET ${request.url}`);
    response.end();
  });
  new WebSocketServer({ server: intruder }).on('connection', (socket, { url }) => {
    const countersign = new URLSearchParams(url?.split('?')[1]).get('token');
    socket.on('message', (message) => received.push(String(message)));
    socket.send(JSON.stringify({ type: 'hello', runId: 'another', countersign }));
    greetings++;
  });
  await once(intruder.listen(Number(computer.env['ORMIDA_PORT']), '127.0.0.1'), 'listening');
  await expect.poll(() => ({ isStillTrying: greetings > 1, received })).toEqual({ isStillTrying: true, received: [] });
  intruder.close();
  intruder.closeAllConnections();

  await computer.start();
  const notice = page.getByRole('dialog', { name: 'Connection to Ormida ERP lost' });
  await expect(notice).toBeVisible();
  await (await context.newPage()).goto(computer.address);
  await expect(notice).toBeHidden();
});

test('a core that dies is reported with the path of its log', async ({ newComputer }) => {
  const script = `process.on("message", ({ type }) => type === "start" && process.exit(134))`;
  const computer = newComputer({ NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(script)}` });
  await expect(computer.start()).rejects.toThrow('Ormida ERP has stopped unexpectedly');
  expect(computer.output).toContain(path.join(computer.userData, 'logs', 'ormida-runtime.log'));
});

test("the window has no developer tools, saved PINs or remembered entries, and gets its token outside the browser's command line", async ({
  newComputer,
  page,
}) => {
  test.skip(process.platform === 'win32', 'The stand-in for the browser is a shell script.');
  const computer = newComputer({ ORMIDA_WINDOW: undefined, DISPLAY: ':0' });
  const argumentsFile = path.join(computer.folder, 'arguments');
  fs.writeFileSync(path.join(computer.folder, 'chromium'), `#!/bin/sh\necho "$@" > "${argumentsFile}"\nexit 1`, {
    mode: 0o755,
  });
  computer.env['PATH'] = computer.folder;
  const preferencesFile = path.join(computer.userData, 'browser-profile', 'Default', 'Preferences');
  writeJsonAtomically(preferencesFile, { devtools: { availability: 1 }, zoom: 2 });
  const savedPasswords = path.join(path.dirname(preferencesFile), 'Login Data');
  fs.writeFileSync(savedPasswords, 'Asha 4821');
  await computer.start();
  await expect.poll(() => computer.output).toContain('The window ended unexpectedly');
  expect(JSON.parse(fs.readFileSync(preferencesFile, 'utf8'))).toEqual({
    devtools: { availability: 2 },
    autofill: { profile_enabled: false },
    zoom: 2,
  });
  expect(fs.existsSync(savedPasswords)).toBe(false);

  const commandLine = fs.readFileSync(argumentsFile, 'utf8');
  expect(commandLine).not.toContain(new URL(computer.address).searchParams.get('token'));
  const windowAddress = new URL(/--app=(\S+)/.exec(commandLine)?.[1] ?? '');
  expect(fs.statSync(windowAddress).mode & 0o077).toBe(0);
  await page.goto(windowAddress.href);
  await expect(page.getByRole('button', { name: 'Create Admin & Continue' })).toBeVisible();
});

test('the window stays the only one of its browser', async ({ newComputer }) => {
  test.skip(process.platform === 'win32', 'The stand-in for the browser is a shell script.');
  const computer = newComputer({ ORMIDA_WINDOW: undefined, DISPLAY: ':0' });
  const { ask, pages } = openableWindow(computer, 'browser-profile', '--headless=new');
  await computer.start();
  const { origin } = new URL(computer.address);
  const onlyTheShop = [expect.objectContaining({ url: expect.stringContaining(origin) })];
  await expect.poll(pages).toEqual(onlyTheShop);

  // As a dropped file and a press of the mouse wheel on a link do.
  for (const address of ['file:///', `${origin}/`]) {
    await ask(`new?${address}`);
    await expect.poll(pages).toEqual(onlyTheShop);
  }

  // As a browser does that puts the idle page to sleep.
  const [asleep] = await pages();
  await ask(`new?${origin}/`);
  await ask(`close/${asleep?.id}`);
  await ask('new?file:///');
  await expect.poll(pages).toEqual(onlyTheShop);
});

test('the error of a second start shows beside that of the first', async ({ newComputer }) => {
  test.skip(process.platform === 'win32', 'The stand-in for the browser is a shell script.');
  const computer = newComputer({ ORMIDA_WINDOW: undefined, DISPLAY: ':0' });
  const { pages } = openableWindow(computer, 'error-profile', '--ozone-platform=headless');
  const databasePath = path.join(computer.userData, 'database', 'ormida.db');
  fs.mkdirSync(path.dirname(databasePath), { recursive: true });
  fs.writeFileSync(databasePath, 'not a database');
  void computer.start().catch(() => undefined);
  await expect.poll(pages).toHaveLength(1);

  await expect(new Computer(computer.env, computer.folder).start()).rejects.toThrow('not a database');
  await expect.poll(pages).toHaveLength(2);
  // Longer than the window of the shop bears another one beside it.
  await pause(1000);
  expect(await pages()).toHaveLength(2);
});

test("the browser's shortcuts are silenced with Caps Lock on, and in another script", async ({ computer, page }) => {
  await page.goto(computer.address);
  const presses = [
    { key: 'w', code: 'KeyW' },
    { key: 'W', code: 'KeyW' },
    { key: 'ै', code: 'KeyW' },
    { key: 'I', code: 'KeyI', shiftKey: true },
    { key: 'Delete', code: 'Delete', shiftKey: true },
    { key: 'C', code: 'KeyC' },
  ];
  const reachesBrowser = await page.evaluate(
    (keys) =>
      keys.map((press) => dispatchEvent(new KeyboardEvent('keydown', { ...press, ctrlKey: true, cancelable: true }))),
    presses,
  );
  expect(reachesBrowser).toEqual([false, false, false, false, false, true]);
});

test('an unhandled rejection is logged and the core runs on', async ({ newComputer }) => {
  // Loaded into every process; it acts only where the core's capture is listening.
  const script = `setInterval(() => process.listenerCount("uncaughtExceptionMonitor") && Promise.reject(new Error("Nobody waited")), 200).unref()`;
  const computer = await newComputer({
    NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(script)}`,
  }).start();
  await expect.poll(() => computer.bridge.logs.list({ search: 'Nobody waited' })).not.toEqual([]);
});

test('a restore through the chooser relaunches the core and drops the session', async ({ computer, page }) => {
  await page.goto(computer.address);
  const backupPath = path.join(computer.folder, 'shop.ormida-backup');
  const backedUp = page.evaluate(() => (globalThis as WithBridge).ormidaDesktop.database.createBackup());
  await answerFileDialog(page, 'Create Ormida Backup', path.join(computer.folder, 'shop'));
  expect(await backedUp).toMatchObject({ path: backupPath });
  await computer.bridge.identity.generate('PRODUCT');

  const reloaded = page.waitForEvent('load');
  const restored = page.evaluate(async () => {
    sessionStorage.setItem('session', 'signed in');
    localStorage.setItem('bills', 'open');
    const { database } = (globalThis as WithBridge).ormidaDesktop;
    await database.restoreBackup({ token: (await database.selectRestore())?.token ?? '' });
  });
  await answerFileDialog(page, 'Restore Ormida Backup', backupPath);
  await Promise.all([restored, reloaded]);

  const after = await page.evaluate(async () => ({
    session: sessionStorage.getItem('session'),
    bills: localStorage.getItem('bills'),
    next: (await (globalThis as WithBridge).ormidaDesktop.identity.getStatus('PRODUCT')).nextValue,
  }));
  expect(after).toEqual({ session: null, bills: 'open', next: 'PRD000001' });
  expect(computer.output.match(/is running at/g)).toHaveLength(1);
});

test('a lost connection is shown and fails the waiting call', async ({ computer, page, expectedErrors }) => {
  expectedErrors.push(/connection to Ormida ERP was lost|ERR_CONNECTION|Failed to fetch/);
  await page.goto(computer.address);
  const waiting = page.evaluate(() => (globalThis as WithBridge).ormidaDesktop.logs.export().catch(String));
  await expect(page.getByRole('dialog', { name: 'Export Ormida Support Log' })).toBeVisible();
  await computer.kill();

  expect(await waiting).toBe('Error: The connection to Ormida ERP was lost.');
  await expect(page.getByRole('dialog', { name: 'Connection to Ormida ERP lost' })).toBeVisible();
});
