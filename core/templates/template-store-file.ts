import { existsSync } from 'node:fs';
import { isRecord } from '#common/plain-values';
import { isTemplateType } from '#common/templates/template';
import { log } from '#core/logging/log';
import { readTextIfPresent, writeJsonAtomically } from '#core/platform/atomic-file';
import { renameFile } from '#core/platform/file-system';
import { emptyStore, type TemplateStore } from './template-store.ts';

/** The store file. Nothing is cached: every operation parses it again and so works on its own copy. */
export class TemplateStoreFile {
  readonly path: string;

  constructor(path: string) {
    this.path = path;
  }

  read(): TemplateStore {
    return this.load() ?? emptyStore();
  }

  /** Reads the store, changes it and writes it back. A change that throws writes nothing. */
  update<Result>(change: (store: TemplateStore) => Result): Result {
    const loaded = this.load();
    const store = loaded ?? emptyStore();
    const result = change(store);
    // A damaged file may still hold templates that the database does not.
    if (!loaded) renameFile(this.path, `${this.path}.unreadable-${Date.now()}`);
    atomicWrite(this.path, store);
    return result;
  }

  /** Null for a file whose content cannot be used. A failure to read it is raised, as it says nothing of the content. */
  private load(): TemplateStore | null {
    const text = readTextIfPresent(this.path);
    if (text === null) return emptyStore();
    try {
      const content: unknown = JSON.parse(text);
      if (isRecord(content) && content.formatVersion !== 1) return null;
      if (!isTemplateStore(content)) throw new Error('The file does not hold a template store.');
      return content;
    } catch (failure) {
      log.error('[Templates] Local repository read failed.', failure);
      return null;
    }
  }
}

export function atomicWrite(path: string, content: object): void {
  writeJsonAtomically(path, content);
  if (!existsSync(path)) throw new Error('Template repository write could not be verified.');
}

function isTemplateStore(content: unknown): content is TemplateStore {
  return (
    isRecord(content) &&
    isRecord(content.defaults) &&
    Array.isArray(content.templates) &&
    content.templates.every(isStoredTemplate)
  );
}

function isStoredTemplate(entry: unknown): boolean {
  return (
    isRecord(entry) &&
    isTemplateType(entry.type) &&
    typeof entry.id === 'string' &&
    typeof entry.name === 'string' &&
    isRecord(entry.design)
  );
}
