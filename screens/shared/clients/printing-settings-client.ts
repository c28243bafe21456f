import { Injectable } from '@angular/core';
import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import { GroupClient } from './group-client';

type Api = DesktopBridge['pos'];

@Injectable({ providedIn: 'root' })
export class PrintingSettingsClient extends GroupClient<'pos'> {
  protected readonly group = 'pos';
  protected readonly missingMessage = 'Printing settings require Ormida Desktop.';

  readonly get: Api['getPrintingConfiguration'] = (printerId) => this.api.getPrintingConfiguration(printerId);
  readonly save: Api['savePrintingConfiguration'] = (configuration) =>
    this.api.savePrintingConfiguration(configuration);
  readonly test: Api['testReceiptPrinter'] = (printerId, configuration) =>
    this.api.testReceiptPrinter(printerId, configuration);
  readonly preview: Api['previewReceipt'] = (configuration) => this.api.previewReceipt(configuration);
}
