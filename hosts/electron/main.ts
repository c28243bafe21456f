import { startDesktopCore } from '#core/main/desktop-core';
import { createElectronPlatform } from './electron-platform.ts';
import { ElectronShell } from './electron-shell.ts';
import { declareScreensScheme } from './screens-address.ts';

declareScreensScheme();

// Not awaited: Electron becomes ready only after this module has finished.
void startDesktopCore(createElectronPlatform(), new ElectronShell());
