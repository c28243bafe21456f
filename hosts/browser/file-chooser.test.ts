import { expect, it, vi } from 'vitest';
import { FileChooser } from './file-chooser.ts';
import type { ChooserView } from './page-protocol.ts';

it.runIf(process.platform === 'win32')('the drives of Windows lie above the top of each', async () => {
  const shown: (ChooserView | null)[] = [];
  const chooser = new FileChooser('save', { title: 'Create Backup' }, (view) => shown.push(view));
  const chosen = chooser.choose();
  chooser.act({ action: 'open', folder: 'C:\\', name: 'shop.backup' });
  chooser.act({ action: 'open', folder: shown.at(-1)?.parentFolder ?? 'C:\\', name: 'shop.backup' });
  const drive = { name: 'C:\\', path: 'C:\\', isFolder: true };
  await vi.waitFor(() => expect(shown.at(-1)?.entries).toContainEqual(drive));

  chooser.act({ action: 'choose', name: 'shop.backup' });
  expect(shown.at(-1)?.problem).toBe('Choose a drive first.');
  chooser.act({ action: 'open', folder: drive.path, name: 'shop.backup' });
  chooser.act({ action: 'choose', name: 'shop.backup' });
  expect(await chosen).toBe('C:\\shop.backup');
});
