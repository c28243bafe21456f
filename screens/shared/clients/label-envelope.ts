import type { DesktopBridge } from '#common/bridge/desktop-bridge';
import type { LabelEnvelope } from '#common/bridge/groups/barcode-center';
import type { PrinterResult } from '#common/labels/printer-records';
import { desktopBridge, pageGlobals } from './desktop-bridge';

type LabelCall<Data> = (api: DesktopBridge['barcodeCenter']) => Promise<LabelEnvelope<Data>>;

const GENERAL_FAILURE = 'Barcode operation failed.';

function refusal({ message, errors }: { message: string; errors: string[] }, fallback: string): Error {
  return new Error(message || errors.join(' ') || fallback);
}

async function send<Data>(call: LabelCall<Data>): Promise<LabelEnvelope<Data>> {
  const api = desktopBridge()?.barcodeCenter ?? pageGlobals.barcodeCenter;
  if (!api) {
    throw new Error('Barcode Center is unavailable. Run Ormida ERP inside the desktop application.');
  }
  return call(api);
}

export async function dataOf<Data>(call: LabelCall<Data>): Promise<Data> {
  const envelope = await send(call);
  if (!envelope.success || envelope.data === null) {
    throw refusal(envelope, GENERAL_FAILURE);
  }
  return envelope.data;
}

export async function dataOrNullOf<Data>(call: LabelCall<Data | null>): Promise<Data | null> {
  const envelope = await send(call);
  if (!envelope.success) {
    throw refusal(envelope, GENERAL_FAILURE);
  }
  return envelope.data;
}

/** A test print can be accepted by the core and still fail at the printer. */
export async function passedTestOf(call: LabelCall<PrinterResult>, fallback: string): Promise<PrinterResult> {
  const result = await dataOf(call);
  if (!result.success) {
    throw refusal(result, fallback);
  }
  return result;
}
