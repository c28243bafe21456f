/*
 * Gathers the functions and objects of the barcode center behind a single class. Work that needs
 * no shared state is passed straight on to imported functions, held as fields. Print runs, LAN
 * printing, test prints and printer queries go through methods instead, because they need objects
 * that belong to this instance: the Windows adapter, the register of active executions and the
 * print reports. Those objects must be the same ones throughout, so callers should go through
 * getInstance and not build a service of their own.
 */
import type { PrintExecutionRow, PrintJobsRequest } from '#common/labels/execution-records';
import type { LabelJobRow, PrintHistoryRow } from '#common/labels/job-records';
import type { PreparedLanPrint } from '#common/labels/lan-print-records';
import type { PrinterResult } from '#common/labels/printer-records';
import type { LabelTemplateInput } from '#common/labels/template-records';
import type { ShopProfile } from '#common/shop-profile';
import { singleInstance } from '#core/platform/single-instance';
import { ActiveExecutions } from './executions/active-executions.ts';
import { getBatchSize, setBatchSize } from './executions/batches.ts';
import { getExecutionBatches, getPrintExecution } from './executions/execution-rows.ts';
import { PrintExecutions } from './executions/print-executions.ts';
import { getRecoverableExecutions } from './executions/recovery.ts';
import { barcodeIntegrity, IntegrityWatch } from './jobs/barcode-integrity.ts';
import { createSharedLabelJob, queue, reprint } from './jobs/job-creation.ts';
import { cancelJob, markFailed, markPrinted, markPrinting, resumeJob, retryJob } from './jobs/job-moves.ts';
import { getQueue, getQueueSummary } from './jobs/job-rows.ts';
import { readPendingLabels } from './jobs/pending-labels.ts';
import {
  getHistoryByBarcode,
  getHistoryByJob,
  getPrintCountForBarcode,
  getPrintHistory,
} from './jobs/print-history.ts';
import { searchPrintedLabels } from './jobs/printed-label-search.ts';
import { completeLanPrint, failLanPrint, prepareLanPrint } from './lan/host-reservations.ts';
import { type LanPrintExecution, printPreparedLanJobs } from './lan/prepared-printing.ts';
import { PrintReports, type ReportRoutes } from './lan/print-reports.ts';
import { type HostLabelRoutes, printThroughHost } from './lan/print-through-host.ts';
import { getDefaultPrinter } from './printers/default-printers.ts';
import {
  activatePrinter,
  deactivatePrinter,
  deletePrinter,
  getPrinterById,
  getPrinters,
  requirePrinter,
  savePrinter,
  setDefaultPrinter,
  updatePrinter,
} from './printers/printer-profiles.ts';
import { TestPrints } from './printers/test-prints.ts';
import { WindowsPrinterAdapter } from './printers/windows-printer-adapter.ts';
import {
  activateTemplate,
  deactivateTemplate,
  getTemplateById,
  getTemplates,
  saveTemplate,
  setDefaultTemplate,
  updateTemplate,
} from './templates/label-templates.ts';

/** The label service: the one entrance to label jobs, print runs, label printers and label templates. */
export class BarcodeCenterService {
  /**
   * One adapter serves print runs, test prints, LAN prints and printer queries alike.
   */
  private readonly adapter = new WindowsPrinterAdapter();
  /**
   * Shared by local runs, recovery and both sides of LAN printing. With a register for each, one
   * of them would not know what another has under way.
   */
  private readonly activeExecutions = new ActiveExecutions();
  /**
   * Field initialisers run from top to bottom, so the adapter and the register have to be declared
   * above this line.
   */
  private readonly executions = new PrintExecutions(this.adapter, this.activeExecutions);
  private readonly testPrints = new TestPrints(this.adapter);
  /**
   * Kept for the life of the service, because printThroughHost and deliverPrintReports must work
   * on the same reports.
   */
  private readonly printReports = new PrintReports();
  private readonly integrityWatch = new IntegrityWatch();

  static getInstance(): BarcodeCenterService {
    return singleInstance(BarcodeCenterService);
  }

  // Jobs and the queue

  readonly getQueue = getQueue;
  /**
   * Fields like this one hold the imported function itself. They belong to the instance and not to
   * the prototype, so a subclass method or a spy on the prototype would not take their place.
   */
  readonly getQueueSummary = getQueueSummary;
  readonly barcodeIntegrity = barcodeIntegrity;
  readonly queue = queue;
  readonly createSharedLabelJob = createSharedLabelJob;
  readonly markPrinting = markPrinting;
  readonly markPrinted = markPrinted;
  readonly markFailed = markFailed;
  readonly retryJob = retryJob;
  readonly resumeJob = resumeJob;
  readonly cancelJob = cancelJob;
  readonly getPendingLabels = readPendingLabels;

  warnAboutViolations(): Promise<void> {
    return this.integrityWatch.warnAboutViolations();
  }

  reprint(
    id: string,
    reason: string,
    requestedBy?: string | null,
    copies?: number,
    notes?: string | null,
    productItemId?: string,
  ): LabelJobRow {
    // The bare name means the imported function, not this method, so the call does not recurse.
    // The positional arguments become named members here.
    return reprint({ id, reason, requestedBy, copies, notes, productItemId });
  }

  // Printed labels

  readonly search = searchPrintedLabels;
  readonly getPrintHistory = getPrintHistory;
  readonly getHistoryByBarcode = getHistoryByBarcode;
  readonly getHistoryByJob = getHistoryByJob;
  readonly getPrintCountForBarcode = getPrintCountForBarcode;

  /**
   * Takes the first row of the history as the last print, and so depends on getHistoryByBarcode
   * answering the newest first. A barcode without history gives null.
   */
  getLastPrintForBarcode(barcodeId: string): PrintHistoryRow | null {
    return getHistoryByBarcode(barcodeId)[0] ?? null;
  }

  // Print runs

  readonly getBatchSize = getBatchSize;
  readonly setBatchSize = setBatchSize;
  readonly getPrintExecution = getPrintExecution;
  readonly getExecutionBatches = getExecutionBatches;

  printJobs(ids: string[], printedBy?: string, templateId?: string, copies?: number): PrintExecutionRow {
    // The row comes back without a promise, so it describes the run as start leaves it. Pausing,
    // cancelling and resuming later refer to its id.
    return this.executions.start({ ids, printedBy, templateId, copies });
  }

  pauseExecution(id: string): PrintExecutionRow {
    return this.executions.pause(id);
  }

  cancelExecution(id: string): PrintExecutionRow {
    return this.executions.cancel(id);
  }

  resumeExecution(id: string): PrintExecutionRow {
    return this.executions.resume(id);
  }

  getRecoverableExecutions(): PrintExecutionRow[] {
    // Recovery is given the register that running executions use, so that it can take them into
    // account.
    return getRecoverableExecutions(this.activeExecutions);
  }

  // LAN printing, on the Main / Host

  readonly completeLanPrint = completeLanPrint;
  readonly failLanPrint = failLanPrint;

  prepareLanPrint(ids: unknown, copies?: number, preparedAt?: number): PreparedLanPrint {
    // The ids are passed on unchecked, as their unknown type says. Note the order: the register
    // goes in before preparedAt.
    return prepareLanPrint(ids, copies, this.activeExecutions, preparedAt);
  }

  // LAN printing, on an Additional System

  printThroughHost(request: PrintJobsRequest, host: HostLabelRoutes): Promise<PrintExecutionRow> {
    // The host's part and the printing are kept apart: the callback prints what was prepared on
    // this computer's own printer adapter, with the template that the request named.
    return printThroughHost(request, host, this.printReports, (prepared) =>
      this.printPreparedLanJobs(prepared, request.templateId),
    );
  }

  /** For the reports that the Main / Host could not take when the labels were printed. */
  deliverPrintReports(host: ReportRoutes): Promise<void> {
    return this.printReports.deliver(host);
  }

  printPreparedLanJobs(prepared: unknown, templateId?: string): Promise<LanPrintExecution> {
    // Takes prepared work of unknown shape, as it may have come from another computer, and leaves
    // its checking to the called function. The adapter and the register are those of local runs.
    return printPreparedLanJobs(prepared, templateId, this.adapter, this.activeExecutions);
  }

  // Templates

  readonly getTemplates = getTemplates;
  readonly getTemplateById = getTemplateById;
  readonly saveTemplate = saveTemplate;
  readonly updateTemplate = updateTemplate;
  readonly setDefaultTemplate = setDefaultTemplate;
  readonly activateTemplate = activateTemplate;
  readonly deactivateTemplate = deactivateTemplate;

  // Printers

  readonly getPrinters = getPrinters;
  readonly getPrinterById = getPrinterById;
  /**
   * Comes from a module of its own, unlike the other printer functions here, while
   * setDefaultPrinter belongs to the printer profiles.
   */
  readonly getDefaultPrinter = getDefaultPrinter;
  readonly savePrinter = savePrinter;
  readonly updatePrinter = updatePrinter;
  readonly setDefaultPrinter = setDefaultPrinter;
  readonly activatePrinter = activatePrinter;
  readonly deactivatePrinter = deactivatePrinter;
  readonly deletePrinter = deletePrinter;

  listWindowsPrinters(): Promise<string[]> {
    return this.adapter.listWindowsPrinters();
  }

  /**
   * Being async, it turns an error thrown by requirePrinter into a rejected promise, so callers
   * have one way of failure to handle.
   */
  async getPrinterStatus(id: string): Promise<PrinterResult> {
    return this.adapter.getStatus(requirePrinter(id));
  }

  // Test prints

  testDesignerLabel(design: LabelTemplateInput, shop?: ShopProfile | null): Promise<PrinterResult> {
    // Takes the design itself and not a template id, so a label can be tried out without naming a
    // stored template.
    return this.testPrints.testDesignerLabel(design, shop);
  }

  testLabel(
    printerId: string,
    profileCode: string,
    mode?: string,
    templateId?: string,
    shop?: ShopProfile | null,
  ): Promise<PrinterResult> {
    return this.testPrints.testLabel(printerId, profileCode, mode, templateId, shop);
  }

  testPrinter(printerId: string): Promise<PrinterResult> {
    return this.testPrints.testPrinter(printerId);
  }
}
