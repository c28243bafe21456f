/*
 * Tests the refresh of supplied templates from end to end, through the shop's bridge and over real
 * local connections. One plain HTTP server plays the catalogue and one HTTPS server the file host;
 * both answer from the same map of paths and log their requests in the same list. Each test fills
 * the map, runs a refresh and checks the counts, the stored templates and often the requests made.
 * The map and the list are emptied before each test, and the servers run for the whole suite.
 */
import { once } from 'node:events';
import http from 'node:http';
import https from 'node:https';
import tls from 'node:tls';
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { createSelfSignedCertificate } from '#cloud/certificate';
import { log } from '#core/logging/log';
import { useCloud } from '#tests/support/cloud';
import { useShop } from '#tests/support/shop';
import { defaultRowNames, portableFile, storedTemplateState } from '#tests/support/templates';

const CATALOG = '/v1/device/print-templates';
const CONFIG = '/v1/device/config';

const cloud = useCloud();
const shop = useShop();
const refresh = () => shop.bridge.templates.refreshSystem();

/** What the stand-in catalogue and its file host answer, by path, and what they were asked. */
const answers = new Map<string, (response: http.ServerResponse) => void>();
/**
 * The authorization is undefined when no such header was sent. toEqual ignores undefined members,
 * so an expected { path } alone still fails if a credential came along.
 */
const requests: { path?: string; authorization?: string }[] = [];

function answer(request: http.IncomingMessage, response: http.ServerResponse): void {
  requests.push({ path: request.url, authorization: request.headers.authorization });
  const respond = answers.get(request.url ?? '');
  if (respond) respond(response);
  else response.writeHead(404).end();
}

/**
 * Issued for localhost, so the download addresses must use that name and not 127.0.0.1.
 */
const { certificate, privateKey } = createSelfSignedCertificate('localhost');
const catalogServer = http.createServer(answer);
const fileServer = https.createServer({ cert: certificate, key: privateKey }, answer);
/**
 * Read before the list is replaced, so that afterAll can put it back.
 */
const usualAuthorities = tls.getCACertificates();

function portOf(server: http.Server): number {
  // The address is null until the server listens, so the port may be asked for only after
  // beforeAll.
  const address = server.address();
  return typeof address === 'object' && address ? address.port : 0;
}

beforeAll(async () => {
  // Makes this process accept the self-signed certificate. It replaces the whole default list.
  tls.setDefaultCACertificates([certificate]);
  // Port 0 lets the system pick a free port for each server.
  await Promise.all([catalogServer, fileServer].map((server) => once(server.listen(0, '127.0.0.1'), 'listening')));
});

afterAll(() => {
  tls.setDefaultCACertificates(usualAuthorities);
  // Closing alone would wait for open connections, such as a reply that a test never ends.
  for (const server of [catalogServer, fileServer]) server.close().closeAllConnections();
});

beforeEach(() => {
  answers.clear();
  requests.length = 0;
  vi.stubEnv('ORMIDA_TEMPLATE_CATALOG_API_URL', `http://127.0.0.1:${portOf(catalogServer)}/`);
});

afterEach(() => void vi.unstubAllEnvs());

function serve(path: string, body: string | object, status = 200): void {
  // A text is sent as it is, which lets a test serve broken JSON; an object is serialized.
  answers.set(path, (response) =>
    response.writeHead(status).end(typeof body === 'string' ? body : JSON.stringify(body)),
  );
}

/** A catalogue entry whose file is served too. */
function entry(id: string, templateRole: string, changes: object = {}, fileMembers: object = {}): object {
  const templateType = templateRole === 'DEFAULT_LABEL' ? 'LABEL' : 'BILL';
  serve(`/${id}`, portableFile(templateType, fileMembers));
  const downloadUrl = `https://localhost:${portOf(fileServer)}/${id}`;
  // The changes come last and can override the address or the type. They affect the entry alone,
  // while fileMembers alter the served file.
  return { id, name: `Cloud ${id}`, templateType, templateRole, version: 1, downloadUrl, ...changes };
}

it('asks nothing without a device credential', async () => {
  expect(await refresh()).toMatchObject({
    available: false,
    message: 'Ormida default templates are unavailable because this computer has no device credential.',
  });
  expect(requests).toEqual([]);
});

it("reads the shop's own cloud service when no other address is set", async () => {
  // Removes the address set in beforeEach, so the request goes to the cloud service of the test
  // shop.
  vi.unstubAllEnvs();
  cloud.enrolRunningShop();
  expect(await refresh()).toMatchObject({ available: true, message: 'Ormida defaults checked: 0 updated, 0 current.' });
});

it("stores what it can, sends the credential to the catalogue alone, and keeps the shop's default", async () => {
  const { deviceToken } = cloud.enrolRunningShop();
  const own = await shop.bridge.templates.duplicate({ id: 'template-apparel', name: 'Own label' });
  await shop.bridge.templates.setDefault({ type: 'LABEL', id: own.id });
  const label = entry('abc/1', 'DEFAULT_LABEL', { version: 2 });
  // The second entry has a plain HTTP address. It is refused before any request, hence one failure
  // and no third request below.
  serve(CATALOG, {
    data: { templates: [label, entry('copy', 'BILL_COPY', { downloadUrl: 'http://localhost/copy' })] },
  });

  expect((await refresh()).message).toBe('Ormida defaults checked: 1 updated, 0 current, 1 failed.');
  // The credential reaches the catalogue, and the file request shows none.
  expect(requests).toEqual([{ path: CATALOG, authorization: `Bearer ${deviceToken}` }, { path: '/abc/1' }]);
  // The slash of the id abc/1 is stored as an underscore, in the id and in the code.
  expect(await shop.bridge.templates.get('ORMIDA_DEFAULT_abc_1')).toMatchObject({
    name: 'Cloud abc/1',
    source: 'SYSTEM',
    code: 'ORMIDA_abc_1',
    cloudVersion: 2,
  });
  // The supplied label was stored but did not displace the default the shop had chosen.
  expect(defaultRowNames().LABEL).toBe('Own label');
});

it('follows the redirect of a download, but never away from HTTPS', async () => {
  cloud.enrolRunningShop();
  serve(CATALOG, [entry('safe', 'BILL_COPY'), entry('plain', 'EXCHANGE_BILL')]);
  // The first target is relative and stays on the HTTPS host; the second leads to the plain HTTP
  // server.
  const targets = { '/safe': '/moved', '/plain': `http://127.0.0.1:${portOf(catalogServer)}/exposed` };
  for (const [path, location] of Object.entries(targets)) {
    answers.set(path, (response) => response.writeHead(302, { location }).end());
  }
  // The exposed path would deliver a valid file, so only the refusal to follow the redirect can
  // make that entry fail.
  for (const path of ['/moved', '/exposed']) serve(path, portableFile('BILL'));

  expect(await refresh()).toMatchObject({ downloaded: 1, failed: 1 });
  expect(requests.map(({ path }) => path)).not.toContain('/exposed');
});

it('takes the newest usable default of each role, once, and retires the one before it', async () => {
  cloud.enrolRunningShop();
  // The last five are ruled out: inactive, not a default, type against role, version 0, and an id
  // that is no text. Of the others, old loses by its version despite the latest time. Early and
  // late both have version 3, and late wins with 2000 against 1000 milliseconds.
  serve(CATALOG, [
    entry('old', 'EXCHANGE_BILL', { version: 2, updatedAt: 9000 }),
    entry('early', 'EXCHANGE_BILL', { version: 3, updatedAt: 1000 }),
    entry('late', 'EXCHANGE_BILL', { version: '3', updatedAt: { _seconds: 2 } }),
    entry('off', 'EXCHANGE_BILL', { version: 9, status: 'inactive' }),
    entry('spare', 'EXCHANGE_BILL', { version: 9, isDefault: false }),
    entry('mixed', 'DEFAULT_LABEL', { templateType: 'BILL' }),
    entry('zero', 'BILL_COPY', { version: 0 }),
    entry('numbered', 'BILL_COPY', { id: 5 }),
  ]);
  const overlapping = await Promise.all([refresh(), refresh()]);
  // One call stores the template and the other finds it current. Sorting makes the check
  // independent of which comes first.
  expect(overlapping.map(({ downloaded, skipped }) => `${downloaded}/${skipped}`).sort()).toEqual(['0/1', '1/0']);
  expect(defaultRowNames().EXCHANGE_RECEIPT).toBe('Cloud late');

  requests.length = 0;
  expect(await refresh()).toMatchObject({ skipped: 1 });
  // Only the catalogue was asked: a version already held is not downloaded again.
  expect(requests).toHaveLength(1);

  serve(CATALOG, [entry('late', 'EXCHANGE_BILL', { version: 4 })]);
  // A higher version of an id that is already stored counts as updated, not as downloaded.
  expect(await refresh()).toMatchObject({ downloaded: 0, updated: 1 });

  // This entry has version 1 against the stored 4, yet it takes over: versions of different ids
  // are not weighed against the stored template.
  serve(CATALOG, [entry('next', 'EXCHANGE_BILL')]);
  await shop.restart();
  // Polled, since the refresh at startup may finish after the restart has returned.
  await expect.poll(() => defaultRowNames().EXCHANGE_RECEIPT).toBe('Cloud next');
  expect(await shop.bridge.templates.get('ORMIDA_DEFAULT_late')).toMatchObject({ status: 'INACTIVE' });
});

it('changes nothing for files that are endless, broken, missing or not for this shop', async () => {
  cloud.enrolRunningShop();
  const before = storedTemplateState();
  // Five different roles, so no entry displaces another and each one reaches its own failure.
  serve(CATALOG, [
    entry('poster', 'DEFAULT_LABEL', {}, { labelProfile: 'POSTER' }),
    entry('endless', 'DEFAULT_BILL'),
    entry('broken', 'PAID_BILL'),
    entry('missing', 'EXCHANGE_BILL'),
    entry('label', 'BILL_COPY'),
  ]);
  // Sends 3 MiB and never ends the reply, so the size has to be noticed while the body is still
  // arriving.
  answers.set('/endless', (response) => response.write(portableFile('BILL').padEnd(3 * 1024 * 1024)));
  serve('/broken', '{');
  // The entry helper had served this file; removing it gives the 404.
  answers.delete('/missing');
  serve('/label', portableFile('LABEL'));

  const logged = vi.spyOn(log, 'error');
  expect(await refresh()).toMatchObject({ available: true, failed: 5 });
  expect(storedTemplateState()).toEqual(before);
  // The messages can be compared in order because the entries are handled one after another.
  expect(logged.mock.calls.map(([, details]) => details)).toMatchObject([
    { message: 'Label profile is invalid.' },
    { message: 'Template file is too large.' },
    { message: 'Downloaded template is not valid JSON.' },
    { message: 'Template download failed (404).' },
    { message: 'Cloud template type does not match the catalog entry.' },
  ]);
  logged.mockRestore();
});

it('falls back to the device configuration, and says why a catalogue cannot be read', async () => {
  cloud.enrolRunningShop();
  const unavailable = (reason: string) => ({
    available: false,
    message: `${reason} Existing local templates remain available.`,
  });
  // No catalogue is served here, so its 404 leads to the configuration, whose unreadable body
  // counts as holding no templates.
  serve(CONFIG, 'no JSON');
  expect(await refresh()).toMatchObject(
    unavailable('The device configuration does not include a print-template catalog yet.'),
  );
  // The list is found beside an empty data member.
  serve(CONFIG, { data: {}, printTemplates: [entry('copy', 'BILL_COPY')] });
  expect(await refresh()).toMatchObject({ downloaded: 1 });
  // A 401 is no reason to fall back, although the configuration from the step before is still
  // served.
  serve(CATALOG, { error: { message: 'This device was revoked.' } }, 401);
  expect(await refresh()).toMatchObject(unavailable('This device was revoked.'));
  // A reply without a message of its own is reported by its status.
  serve(CATALOG, '', 500);
  expect(await refresh()).toMatchObject(unavailable('Template catalog request failed (500).'));
});
