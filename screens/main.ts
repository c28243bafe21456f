import { bootstrapApplication } from '@angular/platform-browser';
import { appConfig } from './shell/app-config';
import { AppRoot } from './shell/app-root';
import { rendererLogCapture } from './shell/renderer-log-capture';

rendererLogCapture();

bootstrapApplication(AppRoot, appConfig).catch((failure: unknown) => console.error(failure));
