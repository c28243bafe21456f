// What goes to the printer, judged by tools that know nothing of our code: one draws the ZPL, one scans the picture.
import { expect, it } from 'vitest';
import { aShopProfile, aStockedProduct } from '#tests/support/catalogue';
import { type Ink, inkOfLabels, scanLabels } from '#tests/support/label-reader';
import {
  aLabelPrinter,
  endOf,
  labelService,
  pendingJobIds,
  printLabels,
  useVirtualPrinters,
} from '#tests/support/printers';
import { useShop } from '#tests/support/shop';

useShop();
const printers = useVirtualPrinters();

/** The ink of the first label's text that begins like that. */
function inkOfText(start: string): Promise<Ink[]> {
  // Cuts a single field out of the first job and draws it in a format of its own, so that no other
  // ink on the label counts. The field keeps its ^FO origin, which makes positions of separately
  // drawn fields comparable.
  const field = printers
    .labelJobs()[0]
    ?.split('^FS')
    .find((command) => command.includes(`^FD${start}`));
  return inkOfLabels(`^XA${field}^FS^XZ`, 35, 22, 203);
}

// The trailing pair of numbers is the size in millimetres at which the scanner's picture is drawn.
// The same template needs thicker bars in dots at 300 dpi than at 203.
it.each([
  ['template-apparel', 203, 2, 109, 24],
  ['template-apparel', 300, 3, 109, 24],
  ['template-accessories-60x12-two-zone', 203, 1, 60, 12],
  ['template-accessories-60x12-two-zone', 300, 2, 60, 12],
])('every label of the supplied %s scans at %i dpi, with bars of %i dots', async (templateId, dpi, bars, ...size) => {
  aShopProfile();
  aLabelPrinter({ dpi });
  // Four units mean four labels, each with a barcode of its own to find again.
  const { items } = aStockedProduct({ quantity: 4, variants: [{ color: 'Green', size: 'XL' }] });

  await endOf(labelService().printJobs(pendingJobIds(), undefined, templateId));

  // The comma ends the number, so a width of 2 can't match a longer number that starts with 2.
  expect(printers.labelJobs()[0]).toContain(`^BY${bars},`);
  const scanned = await scanLabels(printers.labelJobs(), ...size, dpi);
  // Scanning order is not the order of the items, hence the sort. Comparing whole lists also
  // catches a label that is missing or read twice.
  expect(scanned.map((symbol) => symbol.text).sort()).toEqual(items.map((item) => item.barcode));
});

it('keeps a long colour off the size on the supplied apparel label', async () => {
  aShopProfile();
  const color = 'Mustard Yellow / Green with Golden Zari Border';
  aStockedProduct({ quantity: 1, variants: [{ color, size: 'Free Size' }] });
  await printLabels();

  // Only the horizontal position counts here: the rightmost ink of the colour has to end before
  // the leftmost ink of the size.
  const columnsOf = async (start: string) => (await inkOfText(start)).map(({ x }) => x);
  expect(Math.max(...(await columnsOf('Mustard Yellow / Green')))).toBeLessThan(
    Math.min(...(await columnsOf('Free Size'))),
  );
});

it('prints a long size on the supplied apparel label in one line, with letters that the printer has', async () => {
  aStockedProduct({ quantity: 1, variants: [{ color: 'Red', size: '2.5 Metre Unstitched' }] });
  await printLabels();

  const rows = (await inkOfText('2.5 Metre Unst')).map(({ y }) => y);
  // The ink of a single line spreads by about 1 from top to bottom. A second line would add its
  // own height to that.
  expect(Math.round(Math.max(...rows) - Math.min(...rows))).toBe(1);
});

// The EAN-13 row also proves the check digit: only twelve digits are sent, and the scanner must
// read the thirteenth, 5, as the printer worked it out.
it.each([
  ['CODE128', 'Code128', 'BC000001'],
  ['EAN13', 'EAN13', '2608090001235'],
  ['QR', 'QRCode', 'BC000001'],
])('a designer test in %s scans', async (symbology, format, text) => {
  aLabelPrinter();
  // The box ends at 260 by 140 dots, inside the 280 by 176 dots of a label of 35 by 22 mm at 203
  // dpi.
  const field = { key: 'barcode', visible: true, symbology, x: 20, y: 20, width: 240, height: 120, moduleWidth: 4 };

  await labelService().testDesignerLabel({
    templateCode: 'TRIAL',
    templateName: 'Trial',
    labelProfile: 'APPAREL_35X22',
    labelWidth: 35,
    labelHeight: 22,
    paperType: 'THERMAL',
    dpi: 203,
    layoutJson: JSON.stringify({ fields: [field] }),
  });

  // The array must match in length too, so a second symbol in the picture would fail the test.
  expect(await scanLabels(printers.labelJobs(), 109, 24)).toMatchObject([{ format, text }]);
});
