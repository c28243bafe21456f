import { extname } from 'node:path';
import { backgroundThreads } from '#core/database/background-threads';
import { DatabaseManager } from '#core/database/database-manager';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';

/** It lies beside this code: as a source file beside the sources, as a bundle beside the bundle. */
const BACKGROUND_WORKER = new URL(`./background-worker${extname(import.meta.filename)}`, import.meta.url);

/** Hands the lower layers what they need from the areas above them. Runs once, before the database opens. */
export function connectAreas(): void {
  backgroundThreads.entry = BACKGROUND_WORKER;
  const templates = LocalTemplateRepository.getInstance();
  DatabaseManager.getInstance().afterOpening(() => templates.reconcileWithDatabase());
}
