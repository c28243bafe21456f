/*
 * Runs the payment file service on real files, with the file dialog and the system's opener
 * replaced by the shop's host. Tests queue the path to be chosen in dialogAnswers and read what
 * was opened from openedPaths.
 */
import fs from 'node:fs';
import path from 'node:path';
import { expect, test, vi } from 'vitest';
import { getPlatform, userDataPath } from '#core/platform/platform';
import { useShop } from '#tests/support/shop';
import { SupplierPaymentFileService } from './supplier-payment-file-service.ts';

const shop = useShop();

const files = () => SupplierPaymentFileService.getInstance();

function aFile(filePath: string): string {
  fs.mkdirSync(path.dirname(filePath), { recursive: true });
  fs.writeFileSync(filePath, 'receipt');
  return filePath;
}

test('a chosen file is copied, and its copy can be opened', async () => {
  // No answer is queued yet, which stands for a cancelled dialog.
  expect(await files().chooseReferenceFile()).toBeNull();

  shop.host.dialogAnswers.push(aFile(path.join(shop.folder, 'Receipt.PDF')));
  const reference = await files().chooseReferenceFile();
  // The copy is named by time and UUID and keeps the extension as written, capitals included. The
  // dot after the folder matches either kind of slash.
  expect(reference).toEqual({
    fileName: 'Receipt.PDF',
    filePath: expect.stringMatching(/supplier-payments.\d+-[\da-f-]{36}\.PDF$/),
  });

  await files().openReferenceFile(reference?.filePath ?? '');
  // Contents are compared, not paths, because the service opens the resolved path, which may be
  // spelled differently from the one it returned.
  expect(shop.host.openedPaths.map((opened) => fs.readFileSync(opened, 'utf8'))).toEqual(['receipt']);
});

test("a file that was attached under another account opens from this computer's folder", async () => {
  aFile(userDataPath('attachments', 'supplier-payments', '17-receipt.pdf'));
  // Neither folder has to exist: only the name after the last slash or backslash is looked up.
  for (const folder of ['C:\\Users\\Asha\\supplier-payments\\', '/Users/asha/supplier-payments/']) {
    await files().openReferenceFile(`${folder}17-receipt.pdf`);
  }
  expect(shop.host.openedPaths.map((opened) => fs.readFileSync(opened, 'utf8'))).toEqual(['receipt', 'receipt']);
});

test('a file that is no document or picture is only shown in its folder', async () => {
  const openPath = vi.spyOn(getPlatform(), 'openPath');
  const showInFolder = vi.spyOn(getPlatform(), 'showInFolder');
  // The last extension decides, so .pdf in the middle of the name does not make this a document.
  shop.host.dialogAnswers.push(aFile(path.join(shop.folder, 'receipt.pdf.bat')));

  await files().openReferenceFile((await files().chooseReferenceFile())?.filePath ?? '');
  expect(openPath).not.toHaveBeenCalled();
  expect(showInFolder).toHaveBeenCalledOnce();
});

test('nothing but a file inside the attachments folder is opened', async () => {
  const folder = userDataPath('attachments', 'supplier-payments');
  // This folder's path begins with the whole path of the attachments folder, so a prefix
  // comparison without a closing separator would take it for inside.
  const outside = aFile(`${folder}-other/program.exe`);
  fs.mkdirSync(path.join(folder, 'subfolder'), { recursive: true });
  fs.symlinkSync(path.dirname(outside), path.join(folder, 'link'), 'junction');

  const insideByName = ['../supplier-payments-other/program.exe', 'link/program.exe', 'subfolder', 'gone.pdf'];
  // Cut to their last part, these name a program.exe that the folder itself lacks, a folder
  // instead of a file, and a file that does not exist.
  for (const filePath of ['', outside, ...insideByName.map((name) => `${folder}/${name}`)]) {
    await expect(files().openReferenceFile(filePath)).rejects.toThrow('Reference file is no longer available.');
  }
  expect(shop.host.openedPaths).toEqual([]);
});
