import { copyFile } from 'node:fs/promises';
import path from 'node:path';
import { ensureFolder } from '#core/platform/file-system';
import { getPlatform, userDataPath } from '#core/platform/platform';

/** Keeps a copy of the receipt that the user picks. Answers the copy's path, or null when none was picked. */
export async function chooseExpenseAttachment(): Promise<string | null> {
  const chosenPath = await getPlatform().dialogs.chooseFile({
    title: 'Select expense receipt',
    filters: [{ name: 'Receipts', extensions: ['pdf', 'png', 'jpg', 'jpeg', 'webp'] }],
  });
  if (!chosenPath) {
    return null;
  }
  const folder = userDataPath('attachments', 'expenses');
  const copyPath = path.join(folder, `${Date.now()}-${path.basename(chosenPath)}`);
  ensureFolder(folder);
  await copyFile(chosenPath, copyPath);
  return copyPath;
}
