/*
 * Runs the operator's commands against a shop from useCloud, checking the text they answer, the
 * provisioning files they write and the computers enrolled afterwards. Only "serve" is started as
 * a real process, since it has to keep running and announce its own address.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import fs from 'node:fs';
import path from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { useCloud } from '#tests/support/cloud';
import { listDevices } from '../devices.ts';
import { parseProvisioningFile } from '../provisioning-file.ts';

const cloud = useCloud();

test('"serve" runs a new shop as a process of its own until it is told to stop', async () => {
  const args = ['serve', '--host', '127.0.0.1', '--port', '0', '--shop-name', 'Asha Stores'];
  const service = spawn(process.execPath, ['cloud/cli.ts', ...args, '--data', path.join(cloud.folder, 'other')]);
  // Registered before the first check, so a failing one leaves no service running.
  onTestFinished(() => void service.kill());
  // The first output must hold the address, because port 0 makes it unknown beforehand.
  const announcement = String(await once(service.stdout, 'data'));
  expect(announcement).toContain('Asha Stores');

  // No token is sent, so the 401 shows that the service is up and authenticates.
  const response = await fetch(`${/http:\S+/.exec(announcement)?.[0]}/v1/mobile-auth/users`, { method: 'POST' });
  expect(response.status).toBe(401);
  service.kill();
  await once(service, 'exit');
});

test('a replacement takes over the id of a computer, whose old token stops working', async () => {
  const lost = cloud.enrol();
  const out = path.join(cloud.folder, 'new.json');
  const answer = await cloud.operate('enrol', 'New till', '--replace', lost.deviceId, '--out', out);
  // Without --url the address of the earlier enrolment is kept, so there is no advice to enrol
  // other computers anew.
  expect(answer).not.toContain('anew');
  const replacement = parseProvisioningFile(fs.readFileSync(out, 'utf8'));

  expect(replacement).toMatchObject({ deviceId: lost.deviceId, deviceName: 'New till', serviceUrl: cloud.url });
  expect((await cloud.post(lost, '/v1/mobile-auth/users')).status).toBe(401);
  expect((await cloud.post(replacement, '/v1/mobile-auth/users')).status).toBe(200);

  const moved = ['--url', 'https://192.168.1.10:47833', '--out', path.join(cloud.folder, 'moved.json')];
  // Here --url differs from the stored address, which brings up that advice.
  expect(await cloud.operate('enrol', 'Far till', ...moved)).toContain(`at ${cloud.url} may not find it any more`);
});

test('a name that is enrolled needs "--replace", or the shop would take one computer for two', async () => {
  const { deviceId } = cloud.enrol('Main');
  const out = path.join(cloud.folder, 'main.json');
  // "main" collides with "Main" because names are compared without regard to case.
  await expect(cloud.operate('enrol', 'main', '--out', out)).rejects.toThrow(`--replace ${deviceId}`);
  expect([listDevices(cloud.database).length, fs.existsSync(out)]).toEqual([1, false]);
});

test.each([
  [['enroll'], 'There is no command'],
  [['enrol'], 'Name the computer'],
  [['enrol', 'Till', '--url', 'http://192.168.1.10:47833'], 'https://'],
  [['enrol', 'Till', '--url', 'https://192.168.1.10'], 'https://192.168.1.10:47833'],
  [['enrol', 'Till', '--url', 'https://[fd00::1]/'], 'https://192.168.1.10:47833'],
  [['enrol', 'Till', '--replace', 'nobody'], 'No computer has the id'],
  [['enrol', 'Till', '--out', 'no/such/folder/file.json'], 'ENOENT'],
  [['reset-pin', 'Nobody'], 'There is no user'],
])('%j is refused and enrols no one', async (args, message) => {
  await expect(cloud.operate(...args)).rejects.toThrow(message);
  // For the ENOENT case this proves a rollback: the computer was inserted before writing the file
  // failed.
  expect(listDevices(cloud.database)).toEqual([]);
});
