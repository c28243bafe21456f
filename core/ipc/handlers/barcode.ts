/*
 * Answers the label pages' requests, split by who owns the data. The shop's queue, history and
 * reprints go through `dataRoute`, while templates, printers, print runs and jobs go to this
 * computer's own `BarcodeCenterService`. Handlers are wrapped in `enveloped`, and the small check
 * functions throw inside that wrapper, before the service is called. `printJobs` stands between
 * the two halves: it prints from the local queue or through the Main / Host, depending on this
 * computer's role.
 */
import type { PrintExecutionRow, PrintJobsRequest } from '#common/labels/execution-records';
import { BarcodeCenterService } from '#core/barcode-center/barcode-center-service';
import { assertCanPrintLabels } from '#core/barcode-center/print-target';
import type { ById } from '#core/local-hub/routes/route-action';
import { requiredText } from '#core/repositories/field-rules';
import { ShopInfrastructureManager } from '#core/shop-infrastructure/shop-infrastructure-manager';
import { asText, requireRecord } from '../argument-checks.ts';
import { HandlerRegistry } from '../handler-registry.ts';
import { HOST_LABEL_ROUTES } from '../host-label-routes.ts';
import { enveloped } from '../label-envelope.ts';
import { letterhead } from '../letterhead.ts';

/**
 * Hands back the same object with null and undefined removed from its type, so callers can
 * destructure the result directly.
 */
function requireRequest<Request>(request: Request): NonNullable<Request> {
  return requireRecord(request, 'A valid request object is required.');
}

/**
 * Null and undefined both mean that no request was made. Other values must pass the full check, so
 * an empty string or 0 is not taken for an absent request.
 */
function optionalRequest<Request>(request: Request): Request | undefined {
  return request == null ? undefined : requireRequest(request);
}

function requireId(request: ById): string {
  return requiredText(requireRequest(request).id, 'ID');
}

/**
 * Returns a function, so that the check runs when the route asks for the body. Calling `requireId`
 * straight away would refuse the request before `dataRoute` had settled where it runs.
 */
function checkedId(request: ById): () => ById {
  return () => ({ id: requireId(request) });
}

/**
 * Keeps a missing number apart from zero: '3' gives 3, while null gives undefined and not the 0
 * that `Number(null)` would give.
 */
function optionalNumber(value: unknown): number | undefined {
  return value == null ? undefined : Number(value);
}

/**
 * Builds a handler for operations that need nothing but an ID. The check sits inside the enveloped
 * callback, so a missing ID is answered in the same way as a failure of the operation itself.
 */
function byId<Data>(operation: (id: string) => Data | Promise<Data>) {
  return enveloped((request: ById) => operation(requireId(request)));
}

export function registerBarcodeIpcHandlers(): void {
  const shop = ShopInfrastructureManager.getInstance();
  const labels = BarcodeCenterService.getInstance();

  HandlerRegistry.getInstance().handleGroup('barcodeCenter', {
    // The shop's labels. An Additional System posts the request as it is and leaves the checks to the Main / Host.
    getQueue: enveloped((input) =>
      shop.dataRoute('barcode', 'queue', input ?? {}, () => ({ status: optionalRequest(input)?.status || undefined })),
    ),
    getPendingLabels: enveloped(() => shop.dataRoute('barcode', 'pending-labels', {})),
    getQueueSummary: enveloped(() => shop.dataRoute('barcode', 'queue-summary', {})),
    search: enveloped((input) =>
      shop.dataRoute('barcode', 'search', input ?? {}, () => ({ query: asText(requireRequest(input).query) })),
    ),
    getHistory: enveloped((input) =>
      shop.dataRoute('barcode', 'history', input ?? {}, () => ({ query: asText(optionalRequest(input)?.query) })),
    ),
    getHistoryByBarcode: enveloped((input) =>
      shop.dataRoute('barcode', 'history-by-barcode', input ?? {}, checkedId(input)),
    ),
    getHistoryByJob: enveloped((input) => shop.dataRoute('barcode', 'history-by-job', input ?? {}, checkedId(input))),
    getPrintCountForBarcode: enveloped((input) =>
      shop.dataRoute('barcode', 'print-count', input ?? {}, checkedId(input)),
    ),
    getLastPrintForBarcode: enveloped((input) =>
      shop.dataRoute('barcode', 'last-print', input ?? {}, checkedId(input)),
    ),
    reprint: enveloped((input) => {
      // Comes before the route, so that no reprint is requested when this computer cannot print
      // labels.
      assertCanPrintLabels();
      // The input is spread first and the checked fields follow, so they replace the raw ones.
      // Fields not named here travel on unchanged.
      return shop.dataRoute('barcode', 'reprint', input ?? {}, () => ({
        ...input,
        id: requireId(input),
        reason: asText(input.reason),
        copies: optionalNumber(input.copies),
      }));
    }),

    // This computer's templates
    getTemplates: enveloped(() => labels.getTemplates()),
    getTemplateById: byId((id) => labels.getTemplateById(id)),
    saveTemplate: enveloped((input) => labels.saveTemplate(requireRequest(input))),
    updateTemplate: enveloped((input) => {
      // The envelope object and the template inside it are checked separately, because a valid
      // outer object can still lack its template.
      const { id, template } = requireRequest(input);
      return labels.updateTemplate(asText(id), requireRequest(template));
    }),
    setDefaultTemplate: byId((id) => labels.setDefaultTemplate(id)),
    activateTemplate: byId((id) => labels.activateTemplate(id)),
    deactivateTemplate: byId((id) => labels.deactivateTemplate(id)),
    testDesignerLabel: enveloped(async (input) => {
      // Takes the shop's profile out of the letterhead under another name, since `shop` is already
      // the infrastructure manager in this scope.
      const { shop: profile } = await letterhead();
      return labels.testDesignerLabel(requireRequest(input), profile);
    }),

    // This computer's printers
    getPrinters: enveloped(() => labels.getPrinters()),
    getPrinterById: byId((id) => labels.getPrinterById(id)),
    savePrinter: enveloped((input) => labels.savePrinter(requireRequest(input))),
    updatePrinter: enveloped((input) => {
      const { id, printer } = requireRequest(input);
      return labels.updatePrinter(asText(id), requireRequest(printer));
    }),
    setDefaultPrinter: enveloped((input) => {
      // The label profile goes along with the ID because a default printer is set for a label
      // profile; `getDefaultPrinter` looks it up by the same value.
      const { id, labelProfile } = requireRequest(input);
      return labels.setDefaultPrinter(asText(id), labelProfile);
    }),
    activatePrinter: byId((id) => labels.activatePrinter(id)),
    deactivatePrinter: byId((id) => labels.deactivatePrinter(id)),
    deletePrinter: byId((id) => labels.deletePrinter(id)),
    getDefaultPrinter: enveloped((input) => labels.getDefaultPrinter(optionalRequest(input)?.labelProfile)),
    testPrinter: byId((id) => labels.testPrinter(id)),
    testLabel: enveloped(async (input) => {
      // Checked before the letterhead is fetched, so an invalid request fails without that work.
      const { id, profileCode, mode, templateId } = requireRequest(input);
      const { shop: profile } = await letterhead();
      return labels.testLabel(asText(id), profileCode, mode, templateId, profile);
    }),
    listWindowsPrinters: enveloped(() => labels.listWindowsPrinters()),
    getPrinterStatus: byId((id) => labels.getPrinterStatus(id)),

    // This computer's print runs
    queuePrint: enveloped((input) => labels.queue(input)),
    printJobs: enveloped(printJobs),
    getBatchSize: enveloped(() => ({ batchSize: labels.getBatchSize() })),
    setBatchSize: enveloped((input) => labels.setBatchSize(Number(requireRequest(input).batchSize))),
    getPrintExecution: byId((id) => labels.getPrintExecution(id)),
    getRecoverableExecutions: enveloped(() => labels.getRecoverableExecutions()),
    getExecutionBatches: byId((id) => labels.getExecutionBatches(id)),
    pauseExecution: byId((id) => labels.pauseExecution(id)),
    resumeExecution: byId((id) => labels.resumeExecution(id)),
    cancelExecution: byId((id) => labels.cancelExecution(id)),

    // This computer's jobs
    markPrinting: byId((id) => labels.markPrinting(id)),
    markPrinted: enveloped((input) => {
      const { id, copies, printedBy } = requireRequest(input);
      return labels.markPrinted(asText(id), Number(copies), printedBy);
    }),
    markFailed: enveloped((input) => {
      const { id, message } = requireRequest(input);
      return labels.markFailed(asText(id), asText(message));
    }),
    retry: byId((id) => labels.retryJob(id)),
    cancel: byId((id) => labels.cancelJob(id)),
    resume: byId((id) => labels.resumeJob(id)),
  });
}

/**
 * Prints the given jobs on this computer's printer. The role decides where the jobs come from: the
 * local service on a Main / Host, the host's label routes on an Additional System.
 */
async function printJobs(input: PrintJobsRequest): Promise<PrintExecutionRow> {
  const shop = ShopInfrastructureManager.getInstance();
  const labels = BarcodeCenterService.getInstance();
  const { ids, printedBy, templateId } = requireRequest(input);
  // Tests just that a list was sent. An empty list passes on, and the entries are left to the
  // service.
  if (!Array.isArray(ids)) {
    throw new Error('Job IDs are required.');
  }
  // `input` can be read directly here, because `requireRequest` has already thrown if it was
  // missing. Copies that were not given stay undefined, which leaves the number to the service.
  const copies = optionalNumber(input.copies);
  if (!shop.isAdditionalSystem()) {
    return labels.printJobs(ids, printedBy, templateId, copies);
  }
  // The host's routes are handed in as an argument, so the label service does not have to know how
  // the Main / Host is reached.
  return labels.printThroughHost({ ids, printedBy, templateId, copies }, HOST_LABEL_ROUTES);
}
