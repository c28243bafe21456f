import { randomUUID } from 'node:crypto';
import { copyFile, realpath, stat } from 'node:fs/promises';
import path from 'node:path';
import type { PaymentReferenceFile } from '#common/catalogue/supplier';
import { ensureFolder } from '#core/platform/file-system';
import { getPlatform, userDataPath } from '#core/platform/platform';
import { singleInstance } from '#core/platform/single-instance';

/** Asked to open any other file, the system might run it. */
const DOCUMENT_OR_PICTURE = /\.(pdf|txt|docx|xlsx|png|jpe?g|webp|gif|bmp|tiff?|heic)$/i;

/** Keeps the receipts and statements attached to supplier payments. They stay on the computer that chose them. */
export class SupplierPaymentFileService {
  static getInstance(): SupplierPaymentFileService {
    return singleInstance(SupplierPaymentFileService);
  }

  async chooseReferenceFile(): Promise<PaymentReferenceFile | null> {
    const chosenPath = await getPlatform().dialogs.chooseFile({
      title: 'Select supplier payment reference',
      filters: [
        { name: 'Reference files', extensions: ['pdf', 'png', 'jpg', 'jpeg', 'webp'] },
        { name: 'All files', extensions: ['*'] },
      ],
    });
    if (!chosenPath) {
      return null;
    }
    const filePath = path.join(attachmentsFolder(), `${Date.now()}-${randomUUID()}${path.extname(chosenPath)}`);
    ensureFolder(attachmentsFolder());
    await copyFile(chosenPath, filePath);
    return { fileName: path.basename(chosenPath), filePath };
  }

  /** The path may come from another computer, so nothing but a stored copy is ever handed to the system. */
  async openReferenceFile(filePath: string): Promise<void> {
    const storedCopy = await resolveStoredCopy(filePath).catch(() => null);
    if (!storedCopy) {
      throw new Error('Reference file is no longer available.');
    }
    if (DOCUMENT_OR_PICTURE.test(storedCopy)) {
      await getPlatform().openPath(storedCopy);
    } else {
      getPlatform().showInFolder(storedCopy);
    }
  }
}

function attachmentsFolder(): string {
  return userDataPath('attachments', 'supplier-payments');
}

/** Only the file's name counts: the folder differs from account to account. Either kind of slash may precede it. */
async function resolveStoredCopy(filePath: string): Promise<string | null> {
  const folder = await realpath(attachmentsFolder());
  const resolved = await realpath(path.join(folder, path.win32.basename(filePath)));
  return resolved.startsWith(folder + path.sep) && (await stat(resolved)).isFile() ? resolved : null;
}
