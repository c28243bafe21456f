import os from 'node:os';
import { app, BaseWindow, dialog, type OpenDialogOptions, shell } from 'electron';
import { appDataFolder } from '#cloud/data-folders';
import { ensureFolder } from '#core/platform/file-system';
import { systemKeyVault } from '#core/platform/key-vault';
import { type FileDialogOptions, type Platform, userDataFolder } from '#core/platform/platform';

async function chooseExisting(options: OpenDialogOptions): Promise<string | null> {
  const parent = BaseWindow.getFocusedWindow();
  const answer = await (parent ? dialog.showOpenDialog(parent, options) : dialog.showOpenDialog(options));
  return answer.filePaths[0] ?? null;
}

async function chooseSaveFile(options: FileDialogOptions): Promise<string | null> {
  const parent = BaseWindow.getFocusedWindow();
  const answer = await (parent ? dialog.showSaveDialog(parent, options) : dialog.showSaveDialog(options));
  return answer.filePath || null;
}

async function openPath(filePath: string): Promise<void> {
  const problem = await shell.openPath(filePath);
  if (problem) {
    throw new Error(problem);
  }
}

/** Windows has no answer when the folder is redirected to a drive that is not connected. The till must still start. */
function documentsFolder(): string {
  try {
    return app.getPath('documents');
  } catch {
    return os.homedir();
  }
}

/** Also fixes Electron's own user-data folder, which must happen before anything reads it. */
export function createElectronPlatform(): Platform {
  const environment = app.isPackaged ? 'LIVE' : 'DEVELOPMENT';
  const appData = appDataFolder();
  const userData = userDataFolder(appData, environment);
  // Electron refuses a folder that does not exist, as on the first start.
  ensureFolder(userData);
  app.setPath('userData', userData);
  return {
    environment,
    appVersion: app.getVersion(),
    shell: { name: 'Electron', version: process.versions.electron, pageEngineVersion: process.versions.chrome },
    folders: { appData, documents: documentsFolder(), application: app.getAppPath() },
    dialogs: {
      chooseFile: (options) => chooseExisting({ ...options, properties: ['openFile'] }),
      chooseFolder: (options) => chooseExisting({ ...options, properties: ['openDirectory', 'createDirectory'] }),
      chooseSaveFile,
    },
    keyVault: systemKeyVault(userData),
    openPath,
    showInFolder: (filePath) => shell.showItemInFolder(filePath),
    relaunch() {
      app.relaunch();
      app.exit(0);
    },
    quit: () => app.quit(),
  };
}
