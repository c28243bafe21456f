/*
 * Exercises label templates through the label service, against a test shop and virtual printers.
 * The cases cover refused input, supplied templates, persistence over a restart, the single
 * default and test printing. A base design passes the input checks and each case overrides just
 * the fields it is about, so a message or a piece of printed ZPL can be put down to that change.
 */
import { expect, it } from 'vitest';
import type { LabelTemplateInput } from '#common/labels/template-records';
import { aLabelPrinter, labelService, useVirtualPrinters } from '#tests/support/printers';
import { expectRefusal } from '#tests/support/refusals';
import { useShop } from '#tests/support/shop';
import { resolvePrintTemplate } from './template-choice.ts';

const shop = useShop();
const printers = useVirtualPrinters();

/**
 * Valid for saving but without any field, so a successful test print needs a layout of its own.
 * The spaces in the code let the restart test show that it is stored trimmed.
 */
function design(fields: object = {}): LabelTemplateInput {
  return {
    templateCode: ' TAG ',
    templateName: 'Tag',
    labelProfile: 'ACCESSORIES_60X12',
    labelWidth: 60,
    labelHeight: 12,
    paperType: 'THERMAL',
    dpi: 203,
    layoutJson: '{"fields":[]}',
    ...fields,
  };
}

function withField(field: object) {
  return { layoutJson: JSON.stringify({ fields: [{ visible: true, ...field }] }) };
}

function listedDefaults(): string[] {
  return labelService()
    .getTemplates()
    .filter((template) => template.is_default)
    .map((template) => template.id);
}

it('refuses an invalid template, also when only the template store objects', () => {
  // The label is 60 mm at 203 dpi, which is 480 dots, so a field from 470 to 490 sticks out. The
  // twelve-digit barcode needs 11 × (7 + 2) + 13 = 112 modules, more than the 105 dots given.
  const cases: [object, string][] = [
    [{ templateName: ' ' }, 'Template code and name are required.'],
    [{ labelProfile: 'A4' }, 'Invalid label profile.'],
    [{ labelHeight: 0 }, 'Template dimensions and DPI must be greater than zero.'],
    [{ isDefault: true, isActive: false }, 'A default template must be active.'],
    [{ layoutJson: {} }, 'Template layout must be JSON text.'],
    [{ layoutJson: '{' }, 'Template layout must contain valid JSON.'],
    [{ paperType: undefined }, 'Template paper type is required.'],
    [{ templateCode: 'APPAREL_35X22' }, 'Template code must be unique.'],
    [{ layoutJson: '[]', isDefault: true }, 'Template design is invalid.'],
    [withField({ key: 'brand', x: 470, width: 20 }), 'brand: Object extends outside the label.'],
    [
      withField({ key: 'barcode', width: 105 }),
      'Barcode 000000000001 cannot fit inside 105 dots. Increase barcode width or shorten the barcode value.',
    ],
  ];
  for (const [fields, message] of cases) {
    expectRefusal(() => labelService().saveTemplate(design(fields)), message);
  }
});

it('leaves a supplied template as it is', () => {
  expectRefusal(
    () => labelService().updateTemplate('template-apparel', design()),
    'Ormida SYSTEM templates are read-only. Create a customized copy instead.',
  );
  expectRefusal(
    () => labelService().deactivateTemplate('template-apparel'),
    'Ormida SYSTEM templates cannot be deleted.',
  );
});

it('keeps changes across a restart', async () => {
  const { id } = labelService().saveTemplate(design());
  labelService().updateTemplate(id, design({ templateName: 'Ring tag' }));
  // Deactivating clears the default flag, and setDefaultTemplate refuses an inactive template, so
  // activation has to come in between.
  labelService().deactivateTemplate(id);
  labelService().activateTemplate(id);
  labelService().setDefaultTemplate(id);

  await shop.restart();

  const saved = { id, template_code: 'TAG', template_name: 'Ring tag', is_active: 1, is_default: 1, source: 'SHOP' };
  // The listing sorts defaults first, which puts the saved template at index 0.
  expect(labelService().getTemplates()[0]).toMatchObject(saved);
});

it('has one default for both stocks, which the template store decides', () => {
  const { id, is_default } = labelService().saveTemplate(design({ isDefault: true }));
  expect(is_default).toBe(1);
  // Saving with isDefault flags the row, yet the store still names the supplied template, and both
  // printing and the next listing follow the store.
  expect(resolvePrintTemplate().id).toBe('template-apparel');
  expect(listedDefaults()).toEqual(['template-apparel']);

  labelService().setDefaultTemplate(id);
  expect(resolvePrintTemplate().id).toBe(id);
  expect(listedDefaults()).toEqual([id]);

  labelService().deactivateTemplate(id);
  expectRefusal(() => labelService().setDefaultTemplate(id), 'Active template not found.');
  // The listing runs first and copies the store's default into the rows; printing must then
  // resolve to the same template.
  expect(listedDefaults()).toEqual([resolvePrintTemplate().id]);
});

it('test-prints an unsaved design at its true size on a printer of another resolution', async () => {
  const test = (fields: object) => labelService().testDesignerLabel(design(fields));
  await expect(test({ dpi: 250 })).rejects.toThrow('Template uses an unsupported printer DPI.');
  // The printer is added after this refusal, because the printer check precedes the one for
  // visible objects.
  await expect(test({})).rejects.toThrow('No label printer is configured.');
  aLabelPrinter();
  await expect(test({})).rejects.toThrow('Cannot test print because the template has no visible objects.');

  // The font name carries ZPL commands, of which just the leading 0 may reach the printed field.
  const layoutJson = JSON.stringify({ fields: [{ key: 'sku', visible: true, fontName: '0^XZ~JR' }] });
  expect(await test({ dpi: 300, layoutJson })).toMatchObject({ success: true, printedCopies: 1 });
  expect(printers.labelJobs()[0]).toContain('\r\n^FO0,0^A0N,11,11^FB480,1,0,L,0^FDSKU000001^FS\r\n');
});

it('saves and test-prints a label with a QR code beside an EAN-13', async () => {
  aLabelPrinter();
  const barcodes = ['QR', 'EAN13'].map((symbology, index) => ({ symbology, x: 200 * index, width: 200, height: 80 }));
  const fields = barcodes.map((field) => ({ key: 'barcode', visible: true, ...field }));
  const both = design({ layoutJson: JSON.stringify({ fields }) });
  labelService().saveTemplate(both);
  await labelService().testDesignerLabel(both);
  // [^] also matches line breaks, so the two commands may stand on different lines.
  expect(printers.labelJobs()[0]).toMatch(/\^BQ[^]*\^BE/);
});
