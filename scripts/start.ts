import { pathToFileURL } from 'node:url';
import './build.ts';
import { browserHostEntry } from './builds.ts';

await import(pathToFileURL(browserHostEntry()).href);
