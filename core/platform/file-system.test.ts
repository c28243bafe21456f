import fs from 'node:fs';
import path from 'node:path';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { temporaryFolder } from '#tests/support/temporary-folder';
import { readTextIfPresent, writeFileAtomically } from './atomic-file.ts';
import { ensureFolder } from './file-system.ts';
import { keepFilesPrivate } from './private-files.ts';

const NOBODY = 65_534;

function refuse(): never {
  throw Object.assign(new Error('EPERM: operation not permitted'), { code: 'EPERM' });
}

function savedFile(): string {
  const folder = temporaryFolder();
  onTestFinished(() => fs.rmSync(folder, { recursive: true }));
  const file = path.join(folder, 'settings.json');
  writeFileAtomically(file, 'old');
  return file;
}

it.skipIf(process.platform === 'win32')('follows no link that another account has left beside a file', () => {
  const [file, roles] = [savedFile(), savedFile()];
  fs.symlinkSync(roles, `${file}.tmp`);
  writeFileAtomically(file, 'new');
  expect([file, roles].map((each) => fs.readFileSync(each, 'utf8'))).toEqual(['new', 'old']);
  expect(fs.lstatSync(file).isFile()).toBe(true);
});

it.skipIf(process.platform === 'win32')(
  'shuts other accounts out of a folder in which it cannot read everything',
  () => {
    const folder = path.dirname(savedFile());
    const locked = path.join(folder, 'locked');
    fs.mkdirSync(locked, { mode: 0 });
    onTestFinished(() => fs.chmodSync(locked, 0o700));
    fs.chmodSync(folder, 0o755);
    if (process.getuid?.() === 0) {
      // No permission would stop the superuser.
      fs.chownSync(folder, NOBODY, NOBODY);
      process.seteuid?.(NOBODY);
      onTestFinished(() => process.seteuid?.(0));
    }
    keepFilesPrivate(folder);
    expect(fs.statSync(folder).mode & 0o777).toBe(0o700);
  },
);

describe('with the refusals of Windows', () => {
  beforeEach(() => void vi.spyOn(process, 'platform', 'get').mockReturnValue('win32'));

  it('accepts the top of a drive as a folder', () => {
    vi.spyOn(fs, 'mkdirSync').mockImplementation(refuse);
    expect(() => ensureFolder(path.parse(process.cwd()).root)).not.toThrow();
  });

  it('saves a file that is held for a moment', () => {
    const file = savedFile();
    vi.spyOn(fs, 'renameSync').mockImplementationOnce(refuse).mockImplementationOnce(refuse);
    writeFileAtomically(file, 'new');
    expect(fs.readFileSync(file, 'utf8')).toBe('new');
  });

  it('reads a file that is held for a moment', () => {
    const file = savedFile();
    vi.spyOn(fs, 'readFileSync').mockImplementationOnce(refuse).mockImplementationOnce(refuse);
    expect(readTextIfPresent(file)).toBe('old');
  });

  it('names a file that stays held, unless there is nothing to change', () => {
    const file = savedFile();
    vi.spyOn(fs, 'renameSync').mockImplementation(refuse);
    expect(() => writeFileAtomically(file, 'new')).toThrow(`${file} is in use by another program`);
    expect(() => writeFileAtomically(file, 'old')).not.toThrow();
    expect(fs.readFileSync(file, 'utf8')).toBe('old');
  });
});
