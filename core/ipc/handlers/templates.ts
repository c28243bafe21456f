/*
 * Registers the 'templates' requests on the local template repository. Arguments are checked or
 * turned into text first, then the repository does the work. Requests that change the store also
 * run restoreBusinessProjection, mostly by way of projected, while reads and exports skip it.
 * Refreshing the system templates is left to the cloud sync service.
 */
import { isBillRole, isTemplateType, type BillRole, type TemplateType } from '#common/templates/template';
import { CloudTemplateSyncService } from '#core/templates/cloud-template-sync-service';
import { LocalTemplateRepository } from '#core/templates/local-template-repository';
import { asText, requireRecord } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';

function requireRequest<Request>(request: Request): Request {
  return requireRecord(request, 'A valid template request is required.');
}

/**
 * Narrows an unknown value to a template type or throws, so callers can pass the result on without
 * a cast.
 */
function requireType(value: unknown): TemplateType {
  if (!isTemplateType(value)) {
    throw new Error('Template type is invalid.');
  }
  return value;
}

function requireBillRole(value: unknown): BillRole {
  if (!isBillRole(value)) {
    throw new Error('Bill template scenario is invalid.');
  }
  return value;
}

/** Templates belong to this computer, so none of these requests is routed to the Main / Host. */
export function registerTemplateIpcHandlers(): void {
  const templates = LocalTemplateRepository.getInstance();

  /** Printing reads the database, so every change of the store is copied there before it is answered. */
  function projected<Answer>(change: () => Answer): Answer {
    // The change must be synchronous, since a promise would let the copy run before the change was
    // finished. If it throws, nothing is copied and the error goes to the caller.
    const answer = change();
    templates.restoreBusinessProjection();
    return answer;
  }

  HandlerRegistry.getInstance().handleGroup('templates', {
    // Null and undefined both mean that no type was given; any other value has to be a valid one.
    list: (type) => templates.list(type == null ? undefined : requireType(type)),
    get: (id) => templates.get(asText(id)),
    getDefault: (type) => templates.getDefault(requireType(type)),
    duplicate(input) {
      const { id, name, code } = requireRequest(input);
      return projected(() => templates.duplicate(asText(id), asText(name), asText(code)));
    },
    rename(input) {
      const { id, name } = requireRequest(input);
      return projected(() => templates.rename(asText(id), asText(name)));
    },
    delete: (id) => projected(() => templates.delete(asText(id))),
    setDefault(input) {
      const request = requireRequest(input);
      const type = requireType(request.type);
      projected(() => templates.setDefault(type, asText(request.id)));
      // Answers the default as read back after the change, not what setDefault returned.
      return templates.getDefault(type);
    },
    assignBillRole(input) {
      const { id, role } = requireRequest(input);
      return projected(() => templates.assignBillRole(asText(id), requireBillRole(role)));
    },
    updateBillDesign(input) {
      const { id, design } = requireRequest(input);
      requireRecord(design, 'Bill template design is invalid.');
      return projected(() => templates.updateBillDesign(asText(id), design));
    },
    async import(type) {
      const result = await templates.importTemplate(requireType(type));
      // The import is awaited, so it cannot use projected and makes the copy itself. A cancelled
      // one skips that step.
      if (!result.cancelled) {
        templates.restoreBusinessProjection();
      }
      return result;
    },
    export: (id) => templates.exportTemplate(asText(id)),
    refreshSystem: () => CloudTemplateSyncService.getInstance().sync('MANUAL'),
  });
}
