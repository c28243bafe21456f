import fs from 'node:fs';
import path from 'node:path';
import { describe, expect, it, vi } from 'vitest';
import { log } from '#core/logging/log';
import { getPlatform, shippedFile, userDataPath } from '#core/platform/platform';
import { useVirtualPrinters } from '#tests/support/printers';
import { useShop } from '#tests/support/shop';
import { powerShellHost } from './powershell-host.ts';
import { type ProcessAnswer, processFailure, processOutput, type SpoolerHost } from './spooler-host.ts';
import { VIRTUAL_LABEL_PRINTER, VIRTUAL_RECEIPT_PRINTER, VirtualPrinters } from './virtual-printers.ts';
import { WindowsRawSpooler } from './windows-raw-spooler.ts';

const LABEL = '^XA^FO1,1^A0N,30,26^FB51,1,0,L,0^FD569^FS^XZ';
const RECEIPT = Buffer.from([0x1b, 0x40, 0x00, 0xff, 0x1d, 0x56, 0x01]);

const shop = useShop();
const printers = useVirtualPrinters();

const debugFiles = () => fs.readdirSync(userDataPath('PrinterDebug')).sort();
const debugLog = () => fs.readFileSync(userDataPath('PrinterDebug', 'printer-debug.log'), 'utf8');

/** A spooler on the virtual printers whose script answers are tampered with. */
function spoolerAnswering(tamper: (answer: ProcessAnswer) => ProcessAnswer): WindowsRawSpooler {
  const virtual = new VirtualPrinters(printers.folder);
  return new WindowsRawSpooler({
    isWindows: () => true,
    spawnPowerShell: async (...call) => tamper(await virtual.spawnPowerShell(...call)),
  });
}

function withMembers(members: object): (answer: ProcessAnswer) => ProcessAnswer {
  return (answer) => processOutput(JSON.stringify({ ...JSON.parse(answer.output), ...members }));
}

describe('label sends', () => {
  it('sends the text untrimmed, keeps a copy and a log entry, and removes the temporary file', async () => {
    const spawn = vi.spyOn(VirtualPrinters.prototype, 'spawnPowerShell');
    const zpl = ` ${LABEL.replace('^XZ', '^FDकुर्ता^FS^XZ')}\n`;

    const result = await new WindowsRawSpooler().send(VIRTUAL_LABEL_PRINTER, zpl, { profile: 'APPAREL_35X22' });

    expect(result).toMatchObject({ success: true, jobId: 1, message: 'RAW print job 1 completed in Windows.' });
    expect(printers.labelJobs()).toEqual([zpl]);
    expect(fs.readFileSync(userDataPath('PrinterDebug', 'debug-zpl-print-001.zpl'), 'utf8')).toBe(zpl);
    expect(debugLog().split('\r\n')).toHaveLength(29);
    expect(debugLog()).toContain('Profile: APPAREL_35X22\r\n');
    expect(debugLog()).toContain(`Price digits: 569\r\nExpected UTF-8 bytes: ${Buffer.byteLength(zpl)}\r\n`);
    expect(spawn.mock.calls[0]?.[1].ORMIDA_ZPL_PATH).toSatisfy((file: string) => !fs.existsSync(file));
  });

  it.each([
    [' ', LABEL, 'INVALID_PRINTER'],
    [VIRTUAL_LABEL_PRINTER, '^XA^FDunfinished', 'INVALID_ZPL'],
    [VIRTUAL_LABEL_PRINTER, '~JC~JR', 'INVALID_ZPL'],
  ])('refuses printer %j with data %j and writes nothing', async (printerName, zpl, code) => {
    expect(await new WindowsRawSpooler().send(printerName, zpl)).toMatchObject({ success: false, code });
    expect(debugFiles()).toEqual([]);
  });

  it.each<[string, (answer: ProcessAnswer) => ProcessAnswer, string]>([
    ['INVALID_SPOOL_RESPONSE', () => processOutput('[]'), 'Written bytes: FAILED'],
    ['INCOMPLETE_WRITE', withMembers({ writtenBytes: 7 }), `Expected ${LABEL.length} bytes; wrote 7.`],
    ['RAW_HASH_MISMATCH', withMembers({ bufferHash: 'abc' }), '; RAW SHA-256 abc.'],
    [
      'SPOOLER_REJECTED',
      () => processFailure('SPOOLER_REJECTED', 'StartDocPrinter failed. GetLastError=1804'),
      'Error Operation: StartDocPrinter\r\nGetLastError: 1804',
    ],
  ])('fails with %s and says why in the log', async (code, tamper, logged) => {
    expect(await spoolerAnswering(tamper).send(VIRTUAL_LABEL_PRINTER, LABEL)).toMatchObject({ success: false, code });
    expect(debugLog()).toContain(logged);
  });

  it('still reports printed labels as printed when the log cannot be written', async () => {
    const spooler = new WindowsRawSpooler();
    fs.mkdirSync(userDataPath('PrinterDebug', 'printer-debug.log'));
    const warn = vi.spyOn(log, 'warn');

    expect(await spooler.send(VIRTUAL_LABEL_PRINTER, LABEL)).toMatchObject({ success: true });
    expect(warn).toHaveBeenCalledWith('[Barcode Center] Printer diagnostics were not created.', expect.any(Error));
  });

  it('numbers captures on from the folder and never overwrites one that another spooler wrote', async () => {
    const [first, second] = [new WindowsRawSpooler(), new WindowsRawSpooler()];
    fs.writeFileSync(userDataPath('PrinterDebug', 'debug-zpl-print-998.zpl'), '');

    for (const spooler of [first, second, first]) {
      await spooler.send(VIRTUAL_LABEL_PRINTER, ' ~JC ');
    }
    expect(debugFiles().flatMap((name) => /\d+/.exec(name) ?? [])).toEqual(['1000', '1001', '998', '999']);
  });

  it('run one at a time across spoolers and outlive a raised send, while a receipt passes them', async () => {
    printers.setFault(VIRTUAL_LABEL_PRINTER, 'HOLD');
    const raising = spoolerAnswering(() => {
      throw new Error('Disk is full.');
    });
    const first = raising.send(VIRTUAL_LABEL_PRINTER, '~JC');
    const second = new WindowsRawSpooler().send(VIRTUAL_LABEL_PRINTER, LABEL);

    expect(await new WindowsRawSpooler().sendRaw(VIRTUAL_RECEIPT_PRINTER, RECEIPT)).toMatchObject({ success: true });
    expect(debugFiles()).toEqual(['debug-zpl-print-001.zpl']);

    printers.clearFaults();
    await expect(first).rejects.toThrow('Disk is full.');
    expect(await second).toMatchObject({ success: true, jobId: 2 });
  });
});

describe('receipt sends', () => {
  it('passes the bytes unchanged, and keeps a copy only in a development build', async () => {
    const result = await new WindowsRawSpooler().sendRaw(VIRTUAL_RECEIPT_PRINTER, RECEIPT, 1000, false);
    expect(result.lifecycle).toMatchObject({ startPage: false, endPage: false, writtenBytes: RECEIPT.length });
    expect(printers.receiptJobs()).toEqual([RECEIPT]);
    expect(debugFiles()).toEqual([]);

    getPlatform().environment = 'DEVELOPMENT';
    await new WindowsRawSpooler().sendRaw(VIRTUAL_RECEIPT_PRINTER, RECEIPT);
    expect(debugFiles()).toEqual(['debug-receipt-print-001.bin']);
  });

  it('fails from the job at which the printer was told to, and on a name in another case', async () => {
    const spooler = new WindowsRawSpooler();
    printers.setFault(VIRTUAL_RECEIPT_PRINTER, 'JOB_FAILED', 2);

    expect((await spooler.sendRaw(VIRTUAL_RECEIPT_PRINTER, RECEIPT)).success).toBe(true);
    expect((await spooler.sendRaw(VIRTUAL_RECEIPT_PRINTER, RECEIPT)).code).toBe('SPOOLER_REJECTED');
    expect((await spooler.sendRaw(VIRTUAL_RECEIPT_PRINTER.toLowerCase(), RECEIPT)).errors).toEqual([
      'Configured Windows printer was not found.',
    ]);
    expect(printers.receiptJobs()).toHaveLength(1);
  });
});

it.each([
  ['', []],
  ['"Counter"', ['Counter']],
  ['["B","A"]', ['B', 'A']],
])('reads the printer list %j', async (output, names) => {
  expect(await spoolerAnswering(() => processOutput(output)).listPrinters()).toEqual(names);
});

describe.skipIf(process.platform === 'win32')('the PowerShell process', () => {
  const onWindows: SpoolerHost = { ...powerShellHost, isWindows: () => true };

  /** Puts a program of that name first on the path. */
  function powerShellRuns(program: string): void {
    fs.writeFileSync(path.join(shop.folder, 'powershell.exe'), `#!/usr/bin/env node\n${program}`, { mode: 0o755 });
    vi.stubEnv('PATH', [shop.folder, path.dirname(process.execPath)].join(path.delimiter));
  }

  it.each(['send-raw', 'list-printers', 'printer-state'] as const)(
    'gets %s encoded within the limit of a command line, and the printer name only in its environment',
    async (script) => {
      powerShellRuns('console.log(JSON.stringify([process.env.ORMIDA_PRINTER_NAME, ...process.argv.slice(2)]))');
      const name = `'; Remove-Item "C:\\₹"`;

      const { output } = await onWindows.spawnPowerShell(script, { ORMIDA_PRINTER_NAME: name }, 30_000);

      const encoded = Buffer.from(
        fs.readFileSync(shippedFile(`core/spooler/scripts/${script}.ps1`), 'utf8'),
        'utf16le',
      );
      const options = ['-NoLogo', '-NoProfile', '-NonInteractive', '-EncodedCommand'];
      expect(JSON.parse(output)).toEqual([name, ...options, encoded.toString('base64')]);
      expect(output.length).toBeLessThan(32_000);
    },
  );

  it.each([
    ['console.log("out"); console.error(" why "); process.exitCode = 1', 30_000, 'SPOOLER_REJECTED', ['why']],
    ['console.log("out"); process.exitCode = 2', 30_000, 'SPOOLER_REJECTED', ['out']],
    ['setTimeout(() => {}, 60_000)', 50, 'SPOOLER_TIMEOUT', []],
  ])('fails the send when it does this: %s', async (program, timeoutMs, code, errors) => {
    powerShellRuns(program);
    const result = await new WindowsRawSpooler(onWindows).sendRaw('Counter', RECEIPT, timeoutMs);
    expect(result).toMatchObject({ success: false, code, errors });
  });

  it('fails a printer list when it cannot be started', async () => {
    vi.stubEnv('PATH', shop.folder);
    await expect(new WindowsRawSpooler(onWindows).listPrinters()).rejects.toThrow(
      'Unable to start the Windows RAW spooler.',
    );
  });
});
