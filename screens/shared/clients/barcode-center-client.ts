import { Injectable } from '@angular/core';
import type { LabelJobInput, LabelJobStatus } from '#common/labels/job-records';
import type { LabelProfileCode } from '#common/labels/label-profiles';
import type { LabelTestMode, PrinterInput } from '#common/labels/printer-records';
import type { LabelTemplateInput } from '#common/labels/template-records';
import { dataOf, dataOrNullOf, passedTestOf } from './label-envelope';

/** Label printing, with every answer taken out of its envelope and every refusal raised. */
@Injectable({ providedIn: 'root' })
export class BarcodeCenterClient {
  getQueue(status?: LabelJobStatus | '') {
    return dataOf((api) => (status ? api.getQueue({ status }) : api.getQueue()));
  }

  getPendingLabels() {
    return dataOf((api) => api.getPendingLabels());
  }

  getQueueSummary() {
    return dataOf((api) => api.getQueueSummary());
  }

  search(query: string) {
    return dataOf((api) => api.search({ query }));
  }

  queuePrint(request: LabelJobInput | LabelJobInput[]) {
    return dataOf((api) => api.queuePrint(request));
  }

  retry(id: string) {
    return dataOf((api) => api.retry({ id }));
  }

  cancel(id: string) {
    return dataOf((api) => api.cancel({ id }));
  }

  resume(id: string) {
    return dataOf((api) => api.resume({ id }));
  }

  reprint(id: string, reason: string, requestedBy?: string, copies?: number, notes?: string, productItemId?: string) {
    return dataOf((api) => api.reprint({ id, reason, requestedBy, copies, notes, productItemId }));
  }

  printJobs(ids: string[], printedBy?: string, templateId?: string, copies?: number) {
    return dataOf((api) => api.printJobs({ ids, printedBy, templateId, copies }));
  }

  getBatchSize() {
    return dataOf((api) => api.getBatchSize());
  }

  setBatchSize(batchSize: number) {
    return dataOf((api) => api.setBatchSize({ batchSize }));
  }

  getPrintExecution(id: string) {
    return dataOrNullOf((api) => api.getPrintExecution({ id }));
  }

  getRecoverableExecutions() {
    return dataOf((api) => api.getRecoverableExecutions());
  }

  getExecutionBatches(id: string) {
    return dataOf((api) => api.getExecutionBatches({ id }));
  }

  pauseExecution(id: string) {
    return dataOf((api) => api.pauseExecution({ id }));
  }

  resumeExecution(id: string) {
    return dataOf((api) => api.resumeExecution({ id }));
  }

  cancelExecution(id: string) {
    return dataOf((api) => api.cancelExecution({ id }));
  }

  getHistory(query = '') {
    return dataOf((api) => api.getHistory({ query }));
  }

  getHistoryByBarcode(id: string) {
    return dataOf((api) => api.getHistoryByBarcode({ id }));
  }

  getPrintCountForBarcode(id: string) {
    return dataOf((api) => api.getPrintCountForBarcode({ id }));
  }

  getLastPrintForBarcode(id: string) {
    return dataOrNullOf((api) => api.getLastPrintForBarcode({ id }));
  }

  getTemplates() {
    return dataOf((api) => api.getTemplates());
  }

  saveTemplate(template: LabelTemplateInput) {
    return dataOf((api) => api.saveTemplate(template));
  }

  updateTemplate(id: string, template: LabelTemplateInput) {
    return dataOf((api) => api.updateTemplate({ id, template }));
  }

  setDefaultTemplate(id: string) {
    return dataOf((api) => api.setDefaultTemplate({ id }));
  }

  activateTemplate(id: string) {
    return dataOf((api) => api.activateTemplate({ id }));
  }

  deactivateTemplate(id: string) {
    return dataOf((api) => api.deactivateTemplate({ id }));
  }

  getPrinters() {
    return dataOf((api) => api.getPrinters());
  }

  listWindowsPrinters() {
    return dataOf((api) => api.listWindowsPrinters());
  }

  savePrinter(printer: PrinterInput) {
    return dataOf((api) => api.savePrinter(printer));
  }

  updatePrinter(id: string, printer: PrinterInput) {
    return dataOf((api) => api.updatePrinter({ id, printer }));
  }

  activatePrinter(id: string) {
    return dataOf((api) => api.activatePrinter({ id }));
  }

  deactivatePrinter(id: string) {
    return dataOf((api) => api.deactivatePrinter({ id }));
  }

  deletePrinter(id: string) {
    return dataOf((api) => api.deletePrinter({ id }));
  }

  getDefaultPrinter(labelProfile?: LabelProfileCode) {
    return dataOrNullOf((api) => api.getDefaultPrinter({ labelProfile }));
  }

  setDefaultPrinter(id: string, labelProfile: LabelProfileCode) {
    return dataOf((api) => api.setDefaultPrinter({ id, labelProfile }));
  }

  testDesignerLabel(request: LabelTemplateInput) {
    return passedTestOf((api) => api.testDesignerLabel(request), 'Unable to send the test label to the printer.');
  }

  testPrinter(id: string) {
    return passedTestOf((api) => api.testPrinter({ id }), 'Printer test failed.');
  }

  testLabel(id: string, profileCode: LabelProfileCode, mode?: LabelTestMode, templateId?: string) {
    return passedTestOf((api) => api.testLabel({ id, profileCode, mode, templateId }), 'Label test failed.');
  }
}
