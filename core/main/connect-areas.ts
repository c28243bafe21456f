import { DatabaseManager } from '#core/database/database-manager';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';

/** Hands the lower layers what they need from the areas above them. Runs once, before the database opens. */
export function connectAreas(): void {
  const templates = LocalTemplateRepository.getInstance();
  DatabaseManager.getInstance().afterOpening(() => templates.reconcileWithDatabase());
}
