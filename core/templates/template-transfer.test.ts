/*
 * Tests the export and import of template files through the same bridge that the screens call,
 * with a test shop whose file dialogs are answered from a queue. The helpers queue a path before
 * each call, so an export can be fed straight into an import. The cases cover a round trip of each
 * type, older file shapes, the size limit and the refusals, which must leave the stored state as
 * it was.
 */
import fs from 'node:fs';
import path from 'node:path';
import { expect, it } from 'vitest';
import type { TemplateType } from '#common/templates/template';
import { queryOne } from '#core/database/connection';
import { useShop } from '#tests/support/shop';
import { portableFile, storedTemplateState } from '#tests/support/templates';

/**
 * The largest size allowed: a file of exactly this length is accepted below, and one byte more is
 * refused.
 */
const TWO_MIB = 2 * 1024 * 1024;

const shop = useShop();

async function importFile(type: TemplateType, content: string | Buffer) {
  const file = path.join(shop.folder, 'chosen.ormida-template');
  fs.writeFileSync(file, content);
  // The answer must be queued before the call that opens the dialog, or the import would count as
  // cancelled.
  shop.host.dialogAnswers.push(file);
  const result = await shop.bridge.templates.import(type);
  return result.cancelled ? undefined : result.template;
}

async function exportFile(id: string): Promise<string> {
  const filePath = path.join(shop.folder, 'exports', 'out.ormida-template');
  shop.host.dialogAnswers.push(filePath);
  expect(await shop.bridge.templates.export(id)).toEqual({ cancelled: false, filePath });
  return fs.readFileSync(filePath, 'utf8');
}

it('imports an exported label as an editable shop template that is not the default', async () => {
  const file = await exportFile('template-apparel');
  // The name is Label 35 × 22. The space, the sign and the space after it are one run of other
  // characters and become a single hyphen.
  expect(shop.host.dialogsShown[0]?.defaultPath).toBe('Ormida-Label-Label-35-22.ormida-template');
  // Joining the keys checks their order as well as their presence, and shows that id, source and
  // the cloud members stay out of the file.
  expect(Object.keys(JSON.parse(file).template).join()).toBe(
    'name,width,height,paperSize,designVersion,design,code,dpi,labelProfile',
  );

  const imported = await importFile('LABEL', file);
  expect(imported).toMatchObject({
    name: 'Label 35 × 22 (Imported)',
    source: 'SHOP',
    code: expect.stringMatching(/^IMPORTED_\d+$/),
    design: (await shop.bridge.templates.get('template-apparel'))?.design,
  });
  // Reads the database itself, so the test also proves that the import reached the table and not
  // just the answer of the bridge.
  const row = queryOne('SELECT is_default, is_active FROM barcode_templates WHERE id = ?', [imported?.id]);
  expect(row).toEqual({ is_default: 0, is_active: 1 });
  // The plain name and the one with (Imported) are both taken by now, so the second import gets
  // the number 2.
  expect((await importFile('LABEL', file))?.name).toBe('Label 35 × 22 (Imported 2)');
});

it("carries a bill's role and copies across", async () => {
  const imported = await importFile('BILL', await exportFile('BILL_80MM_EXCHANGE'));
  expect(imported).toMatchObject({ role: 'EXCHANGE_RECEIPT', purpose: 'EXCHANGE', copyConfig: { defaultCopies: 1 } });
});

it('reads older export shapes, and a file of exactly the largest size', async () => {
  // Mixes snake case with camel case, and has a number as the name and text as the width: 7 must
  // become the text 7, and 60 a number.
  const label = { template: { template_name: 7, label_width: '60', labelHeight: 12, layout_json: '{"fields":[]}' } };
  expect(await importFile('LABEL', JSON.stringify(label))).toMatchObject({
    name: '7',
    width: 60,
    dpi: 203,
    paperSize: 'THERMAL',
    design: { fields: [] },
  });
  // The padding is spaces, which JSON ignores, so the file grows to exactly 2,097,152 bytes
  // without a change of content.
  expect(await importFile('BILL', '{"type":"bill","settings":{"tax":true}}'.padEnd(TWO_MIB))).toMatchObject({
    name: 'Imported Bill Template',
    purpose: 'SALES_BILL',
    design: { tax: true },
  });
});

it('changes nothing when a dialog is cancelled or a file is refused, and still starts', async () => {
  const before = storedTemplateState();
  // No answer is queued here, which the dialog reports as cancelled.
  expect(await shop.bridge.templates.import('BILL')).toEqual({ cancelled: true });
  expect(await shop.bridge.templates.export('template-apparel')).toEqual({ cancelled: true });

  const bill = (members?: object) => portableFile('BILL', members);
  const label = (members: object) => portableFile('LABEL', members);
  // Nests 15,000 objects in about 90,000 characters, far below the file limit, so the refusal must
  // come from the check of the design and not from that of the file.
  const bottomless = `${'{"a":'.repeat(15_000)}1${'}'.repeat(15_000)}`;
  // Each entry holds the type asked for, the content and a part of the expected message. In
  // Latin-1 the é is a single byte that is not valid UTF-8 at that place.
  const refusals: [TemplateType, string | Buffer, string][] = [
    ['BILL', bill().padEnd(TWO_MIB + 1), 'Template file is too large.'],
    ['BILL', '{"format":', 'Template file is corrupted or is not valid UTF-8 JSON.'],
    ['BILL', Buffer.from(bill({ name: 'Café' }), 'latin1'), 'Template file is corrupted or is not valid UTF-8 JSON.'],
    ['BILL', '[]', 'Template file has an invalid structure.'],
    ['LABEL', '{"type":"BILL","design":{}}', 'This is not a Ormida template file.'],
    ['BILL', bill().replace('"formatVersion":1', '"formatVersion":"1"'), 'format version is not supported.'],
    ['BILL', bill().replace('"BILL"', '"POSTER"'), 'Template type is invalid.'],
    ['LABEL', bill(), 'This is a Bill template and cannot be imported as a Label template.'],
    ['BILL', bill({ name: ['Bill'] }), 'Template name is invalid.'],
    ['BILL', bill({ designVersion: 2.5 }), 'Template design version is invalid.'],
    ['BILL', bill({ design: [] }), 'Template design is invalid.'],
    ['BILL', bill().replace('{"total":true}', bottomless), 'Template design exceeds the supported size.'],
    ['BILL', bill({ copyConfig: 'X' }).replace('"X"', bottomless), 'Template design exceeds the supported size.'],
    ['BILL', bill({ paperSize: 'A4' }), 'Bill paper size is invalid.'],
    ['BILL', bill({ purpose: 'GIFT' }), 'Bill template purpose is invalid.'],
    ['BILL', bill({ role: 'DEFAULT_BILL' }), 'Bill template scenario is invalid.'],
    ['LABEL', label({ width: 501 }), 'Label dimensions are invalid.'],
    ['LABEL', label({ labelProfile: {} }), 'Label profile is invalid.'],
    ['LABEL', label({ dpi: {} }), 'Label paper type or DPI is invalid.'],
    ['LABEL', label({ paperSize: ['THERMAL'] }), 'Label paper type or DPI is invalid.'],
  ];
  // The imports run one after another, as they share one file name and one queue of answers.
  for (const [type, content, reason] of refusals) await expect(importFile(type, content)).rejects.toThrow(reason);

  // The restart shows that no refused file left anything behind that would stop the next start or
  // change what it loads.
  expect(await shop.restart()).toBe('RUNNING');
  expect(storedTemplateState()).toEqual(before);
});
