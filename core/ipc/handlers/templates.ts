import { isRecord } from '#common/plain-values';
import { isBillRole, isTemplateType, type BillRole, type TemplateType } from '#common/templates/template';
import { CloudTemplateSyncService } from '#core/templates/cloud-template-sync-service';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import { HandlerRegistry } from '../handler-registry.ts';

function requireRequest(value: unknown): Record<string, unknown> {
  if (!isRecord(value)) {
    throw new Error('A valid template request is required.');
  }
  return value;
}

function requireType(value: unknown): TemplateType {
  if (!isTemplateType(value)) {
    throw new Error('Template type is invalid.');
  }
  return value;
}

function requireRole(value: unknown): BillRole {
  if (!isBillRole(value)) {
    throw new Error('Bill template scenario is invalid.');
  }
  return value;
}

function text(value: unknown): string {
  return String(value ?? '');
}

/** Templates belong to this computer, so none of these requests is routed to the Main / Host. */
export function registerTemplateIpcHandlers(): void {
  const templates = LocalTemplateRepository.getInstance();

  /** Printing reads the database, so every change of the store is copied there before it is answered. */
  function projected<Answer>(change: () => Answer): Answer {
    const answer = change();
    templates.restoreBusinessProjection();
    return answer;
  }

  HandlerRegistry.getInstance().handleGroup('templates', {
    list: (type) => templates.list(type == null ? undefined : requireType(type)),
    get: (id) => templates.get(text(id)),
    getDefault: (type) => templates.getDefault(requireType(type)),
    duplicate(input) {
      const { id, name, code } = requireRequest(input);
      return projected(() => templates.duplicate(text(id), text(name), text(code)));
    },
    rename(input) {
      const { id, name } = requireRequest(input);
      return projected(() => templates.rename(text(id), text(name)));
    },
    delete: (id) => projected(() => templates.delete(text(id))),
    setDefault(input) {
      const request = requireRequest(input);
      const type = requireType(request.type);
      projected(() => templates.setDefault(type, text(request.id)));
      return templates.getDefault(type);
    },
    assignBillRole(input) {
      const { id, role } = requireRequest(input);
      return projected(() => templates.assignBillRole(text(id), requireRole(role)));
    },
    updateBillDesign(input) {
      const { id, design } = requireRequest(input);
      if (!isRecord(design)) {
        throw new Error('Bill template design is invalid.');
      }
      return projected(() => templates.updateBillDesign(text(id), design));
    },
    async import(type) {
      const result = await templates.importTemplate(requireType(type));
      if (!result.cancelled) {
        templates.restoreBusinessProjection();
      }
      return result;
    },
    export: (id) => templates.exportTemplate(text(id)),
    refreshSystem: () => CloudTemplateSyncService.getInstance().sync('MANUAL'),
  });
}
