/*
 * Renders receipts to printer bytes and reads those bytes back, so that the cases can speak of
 * printed lines, rows of dots and scanned codes, and not of the view alone. Most go through one
 * helper that fills up a partial document, builds the view for printing and turns it into bytes. A
 * case names only the fields it is about. The groups cover text, barcodes and the logo; some logo
 * cases also save a shop profile or write a file, so they need the test shop.
 */
import fs from 'node:fs';
import path from 'node:path';
import { describe, expect, it } from 'vitest';
import { sum } from '#common/plain-values';
import type { BillDesign, ElementStyle } from '#common/receipts/bill-design';
import type { ReceiptSettings } from '#common/receipts/printing-configuration';
import { execute } from '#core/database/connection';
import { aShopProfile } from '#tests/support/catalogue';
import { argumentsOf, printedImages, printedLines, scannedBarcodes } from '#tests/support/escpos-reader';
import { stripedPicture } from '#tests/support/receipts';
import { useShop } from '#tests/support/shop';
import { newSurface } from './raster/drawing.ts';
import { ReceiptRasterTextRenderer } from './raster/receipt-raster-text-renderer.ts';
import { ReceiptDocumentRenderer } from './receipt-document-renderer.ts';
import { sampleDocument, type ReceiptDocument } from './receipt-document.ts';
import { readReceiptSettings } from './receipt-settings-rows.ts';
import { readStandardDesign } from './stored-designs.ts';

/**
 * Twelve digits, to which EAN-13 adds a check digit. The weighted sum 2 + 18 + 24 + 27 + 3 + 2 + 9
 * is 85, so the check digit is 5 and a scanner reads 2608090001235.
 */
const BILL_NUMBER = '260809000123';
/**
 * In the images as they are read back, a full stop is a white dot and # a black one.
 */
const BLANK_ROW = /^\.+$/;

const shop = useShop();

interface Receipt extends Partial<ReceiptDocument> {
  settings?: Partial<ReceiptSettings>;
  renderer?: ReceiptDocumentRenderer;
}

/**
 * Given parts replace the empty ones, and given settings replace the stored ones. Each call gets a
 * new renderer, so that no logo is kept from an earlier receipt, unless a case passes its own to
 * test just that.
 */
function render({ settings, renderer = new ReceiptDocumentRenderer(), ...parts }: Receipt) {
  const document = { invoice: {}, items: [], template: {}, ...parts };
  const view = renderer.view(document, { ...readReceiptSettings(null), ...settings }, 'PRINT');
  const body = renderer.toEscPos(view, settings?.encoding ?? 'UTF-8');
  // Separators are left out here, so that the expected lines need not repeat them. A case about a
  // separator has to look at the view.
  const lines = printedLines(body).filter((line) => !line.startsWith('--'));
  return { view, body, lines, images: printedImages(body) };
}

/**
 * The barcode comes with the bill number unless a template turns it off. The separate text element
 * is hidden.
 */
function withBarcode(barcode: ElementStyle, invoice_number = BILL_NUMBER): Receipt {
  const elementStyles = { barcode, barcodeText: { visible: false } };
  return { invoice: { invoice_number }, template: { invoiceNumber: true, elementStyles } };
}

/**
 * Fails at drawing text only. The inherited members that join bitmaps and make the raster command
 * still work.
 */
class FontlessTextRenderer extends ReceiptRasterTextRenderer {
  override renderTextElementBitmap(): never {
    throw new Error('No fonts.');
  }
}

describe('text', () => {
  it('prints the sample receipt section by section', () => {
    const design = { ...readStandardDesign(), policyText: 'No refunds.\n\nKeep the tags.' };
    const shopFields = { shop_name: 'Meera', shop_address: 'Kochi', shop_email: 'hi@meera.in', shop_gst: '32ABC' };
    const { view, lines } = render(sampleDocument(design, shopFields));
    // The name of the shop, the heading of the policy and the exchange date are missing here
    // because they are drawn as images; the view shows them below. The empty line inside the
    // policy text gives no line either.
    expect(lines).toEqual([
      ...['Kochi', 'hi@meera.in', 'GST: 32ABC', 'Bill No: 000000000123 | 8/8/2026 | 10:30 am'],
      ...['NAME | PRICE | QTY | TOTAL', 'Premium Round Neck | 269.00 | 2 | Rs.538.00', 'Cotton T-Shirt'],
      ...['Total Qty | 2', 'Subtotal | Rs.538.00', 'Discount | -Rs.25.00', 'GST (5%) Included | Rs.25.62'],
      ...['Payment | CASH', 'Cash Received | Rs.600.00', 'Balance | Rs.62.00'],
      ...['No refunds.', 'Keep the tags.', 'Thank you'],
    ]);
    expect(view.lines.filter((line) => line.rasterText).map((line) => line.text)).toEqual([
      'Meera',
      'Exchange & Return Policy',
      'Exchange Valid Until : 15-08-2026',
    ]);
    // Built without the PRINT argument, the view has the rupee sign, where the printed lines from
    // the same stored settings have Rs.
    const preview = new ReceiptDocumentRenderer().view(sampleDocument(design), readReceiptSettings(null));
    expect(JSON.stringify(preview)).toContain('"₹269.00"');
  });

  it('writes a row byte for byte', () => {
    const reset = '1b61001b45001b4d001d21001b2000';
    const style = '1b45001b4d001d21001b2000';
    // Of the quantities 2, '1' and -4 the row prints 3: a number given as text counts, and a
    // negative one adds nothing. With the separator hidden, this row is all that the receipt
    // holds, so the whole output can be compared.
    const { body } = render({
      items: [{ quantity: 2 }, { quantity: '1' }, { quantity: -4 }],
      template: { elementStyles: { separatorAfterBill: { visible: false } } },
    });
    const label = `${reset}1b240000${style}${Buffer.from('Total Qty').toString('hex')}`;
    expect(body.toString('hex')).toBe(`1b321b331d${label}${reset}1b243402${style}330a${reset}1b32${reset}1b32`);
  });

  // Each payment stands beside the value of its Payment row and the rows that must follow. Cash
  // without a received amount prints zero and leaves out the reference. The reference is trimmed,
  // and the one of 23 characters moves to a line of its own below its label.
  it.each([
    [{ payment_mode: 'CASH', received_amount: null, reference_number: 'X' }, ['CASH', 'Cash Received | Rs.0.00']],
    [{ payment_mode: 'upi', reference_number: ' UPI-42 ' }, ['UPI', 'UPI Reference | UPI-42']],
    [{ payment_mode: 'CARD', reference_number: 'CARD-42' }, ['CARD', 'Card Reference | CARD-42']],
    [
      { payment_mode: 'UPI', reference_number: 'T2512271234567890123456' },
      ['UPI', 'UPI Reference', 'T2512271234567890123456'],
    ],
    [
      { payment_mode: 'SPLIT', cash_amount: 300, upi_amount: '528', reference_number: 'UPI-99' },
      ['CASH + UPI', 'Cash | Rs.300.00', 'UPI | Rs.528.00', 'UPI Reference | UPI-99'],
    ],
  ])('prints the payment %j', (payment, [mode, ...rows]) => {
    // All switches are on for every payment, so a row that is missing is missing because of the
    // payment mode and not because of the design.
    const { lines } = render({ payment, template: { paymentMethod: true, cashReceived: true, upiReference: true } });
    expect(lines).toEqual(['Total Qty | 0', `Payment | ${mode}`, ...rows]);
  });

  it('prints credit and returned cash whatever the switches, and groups and rounds amounts the Indian way', () => {
    // The template says nothing of credit or returned cash, yet both must print, while the
    // discount is hidden by its style although its switch is on. A tax of 1.005 must give 1.01,
    // where toFixed alone would give 1.00. With items at 5 and 12 percent, the tax row names no
    // single rate.
    const { lines } = render({
      invoice: {
        subtotal: 1_234_567.5,
        discount_total: 19,
        exchange_credit_amount: 219,
        exchange_credit_number: 'EXC000005',
        cash_return_amount: 10,
        tax_amount: 1.005,
        round_off: -0.4,
      },
      items: [5, 12].map((tax_rate) => ({ tax_rate, tax_mode: 'exclusive' })),
      template: {
        ...{ subtotal: true, discount: true, tax: true, roundOff: true },
        elementStyles: { discount: { visible: false } },
      },
      settings: { currencySymbolMode: 'RUPEE' },
    });
    expect(lines.slice(1)).toEqual([
      'Subtotal | ₹12,34,567.50',
      'GST Excluded | ₹1.01',
      'Round Off | ₹-0.40',
      'Exchange Credit · EXC000005 | -₹219.00',
      'Return Cash | -₹10.00',
    ]);
  });

  it('moves a bill number or a grand total that does not fit under its row', () => {
    // The label and the number take 9 + 12 = 21 characters. That is far more than 30 % of 24,
    // about 7, but still fits a line of its own.
    const { view, lines } = render({
      invoice: { invoice_number: BILL_NUMBER, grand_total: 123_456 },
      items: [{ product_name: 'Kanchipuramsilk', quantity: 100, unit_price: 1, line_total: 9 }],
      template: {
        ...{ invoiceNumber: true, barcode: false, itemTable: true, total: true, grandTotalFontSize: 32 },
        billRowWidths: { billNumber: 30, date: 50, time: 20 },
      },
      settings: { charactersPerLine: 24 },
    });
    expect(lines.slice(0, 4)).toEqual([
      `Bill No: ${BILL_NUMBER}`,
      'NAME | PRICE | QTY | TOTAL',
      'Kanchipuramsilk',
      '1.00 | 100 | 9.00',
    ]);
    expect(view.lines.at(-1)).toMatchObject({ text: 'Rs.1,23,456.00', size: 32, align: 'RIGHT', rasterText: true });
  });

  it('keeps the last column on the paper when the widths of a design pass 100 %', () => {
    // The item columns add up to 110 % and the columns of the grand total to 115 %.
    const design = {
      ...{ itemTable: true, total: true },
      itemColumnWidths: { name: 60, price: 18, qty: 10, total: 22 },
      moneyRowWidths: { grandTotal: { label: 70, value: 45 } },
    };
    const { view } = render(sampleDocument(design));
    const rows = view.lines.flatMap((line) => (line.segments ? [line.segments] : []));
    // The tenth of a percent allows for rounding. Comparing the list of offending widths with an
    // empty one shows them when the case fails.
    expect(rows.map((row) => sum(row, (cell) => cell.widthPercent)).filter((width) => width > 100.1)).toEqual([]);
  });

  it('puts figures that leave their row under their headings, and adds fractional quantities exactly', () => {
    const product_name = 'Pure Kanchipuram Silk with Golden Border';
    // As binary numbers, 1.1 + 2.2 give 3.3000000000000003, which must not reach the paper.
    const { view, lines } = render({
      items: [1.1, 2.2].map((quantity) => ({ product_name, quantity, unit_price: 269, line_total: 296 })),
      template: { itemTable: true },
      settings: { charactersPerLine: 32 },
    });
    // The first line of the name has 26 characters. The next word would make it 33, one more than
    // the paper holds.
    expect(lines.slice(-4)).toEqual([
      'Pure Kanchipuram Silk with',
      'Golden Border',
      '269.00 | 2.2 | 296.00',
      'Total Qty | 3.3',
    ]);

    const rowOf = (text: string) => view.lines.find((line) => line.segments?.some((cell) => cell.text === text));
    const lastColumns = (text: string) =>
      rowOf(text)
        ?.segments?.slice(-2)
        .map((cell) => cell.widthPercent);
    // Equal widths of the last two columns put the figures right under their headings, even though
    // the name is no longer in their row.
    expect(lastColumns('2.2')).toEqual(lastColumns('QTY'));
    // The quantity column must be wider than three and a half characters of the 32, about 10.9 %,
    // so that three characters do not touch the next column.
    expect(lastColumns('QTY')?.[0]).toBeGreaterThan((100 * 3.5) / 32);
  });

  it('draws the name and the total of the supplied design larger than the body, and a long name whole', () => {
    // A missing image counts as no rows, so the comparison below fails instead of raising.
    const inkRows = (rows: string[] = []) => rows.filter((row) => !BLANK_ROW.test(row)).length;
    const [name, total] = render(sampleDocument(readStandardDesign(), { shop_name: 'MEERA' })).images;
    expect(Math.min(inkRows(name), inkRows(total))).toBeGreaterThan(20);

    const long = sampleDocument(readStandardDesign(), { shop_name: 'Sri Lakshmi Narayana Textiles' });
    const size = (charactersPerLine: number) =>
      render({ ...long, settings: { charactersPerLine } }).view.lines[0]?.size;
    // The long name must shrink on the narrower paper instead of being cut. The zero makes the
    // case fail when there is no size at all.
    expect(size(32)).toBeLessThan(size(64) ?? 0);
  });

  it('never parts letters that join', () => {
    // The words and the space between them are one match of DRAWN_AT_ONCE. Spacing goes between
    // matches only, so 12 dots and none must give the same image.
    const nameSpacedBy = (letterSpacing: number) =>
      render({
        invoice: { shop_name: 'میرا ٹیکسٹائل' },
        template: { shopName: true, elementStyles: { shopName: { letterSpacing } } },
      }).images[0];
    expect(nameSpacedBy(12)).toEqual(nameSpacedBy(0));
  });

  it('feeds the margins of a block once, around all its lines', () => {
    const { view, body } = render({
      invoice: { shop_address: '12 Mahatma Gandhi Road, Near the Old Clock Tower, Ernakulam, Kerala, 682011' },
      template: { address: true, elementStyles: { address: { topMargin: 4, bottomMargin: 20, lineSpacing: 1.5 } } },
      settings: { charactersPerLine: 32 },
    });
    // The address has to wrap for this case to mean anything: with a single line, margins fed for
    // each line would look the same.
    expect(view.lines.filter((line) => line.blockId === 'address:0')).toHaveLength(3);
    // Hexadecimal for 4 and 20, the top and the bottom margin, each fed once for the three lines.
    expect(argumentsOf(body, 'ESC J')).toEqual(['04', '14']);
    expect(argumentsOf(body, 'ESC 3')).toEqual(['24', '14', '1d']);
  });

  it.each([
    [12, '06'],
    [20, '03'],
    [32, '02'],
  ])('spaces letters of %i px by 6 dots, though the printer enlarges the spacing with them', (fontSize, spacing) => {
    // The spacing sent, times the enlargement of the letters, must give the 6 dots asked for: 6 ×
    // 1, 3 × 2 and 2 × 3.
    const elementStyles = { phone: { fontSize, letterSpacing: 6 } };
    const { body } = render({ invoice: { shop_phone: '98470' }, template: { phone: true, elementStyles } });
    expect(argumentsOf(body, 'ESC SP')).toContain(spacing);
  });

  it.each([
    [10, ['12 Mahatma Gandhi Road, Near the Old Clock']],
    [20, ['12 Mahatma Gandhi Road,', 'Near the Old Clock']],
    [32, ['12 Mahatma', 'Gandhi Road,', 'Near the Old', 'Clock']],
  ])('breaks an address of %i px between its words', (fontSize, lines) => {
    const shop_address = '12 Mahatma Gandhi Road, Near the Old Clock';
    const template = { address: true, elementStyles: { address: { fontSize } } };
    // The last line is the total quantity, which is not part of the address.
    expect(render({ invoice: { shop_address }, template }).lines.slice(0, -1)).toEqual(lines);
  });

  it('loses no letter of an item whose letters are spaced', () => {
    // Spaced letters take more room, so the name breaks earlier than its number of characters
    // suggests. The rest of it must appear on the next line.
    const template = { itemTable: true, elementStyles: { nameValue: { letterSpacing: 2 } } };
    const { lines } = render({ items: [{ product_name: 'Kurta With Mirror Border' }], template });
    expect(lines.slice(1, 3)).toEqual(['Kurta With Mirror | Rs.0.00 | Rs.0.00', 'Border']);
  });

  it('keeps enlarged texts, long addresses and separators on the paper', () => {
    // At 16 px only 16 letters fit on paper of 32 characters. The GST label and number need 20
    // together, so they part, and the number alone needs 15. The email address is in small letters
    // and breaks after 32.
    const fonts = { gst: 16, billNumber: 16, separatorAfterBill: 16 };
    const { view, lines } = render({
      invoice: {
        shop_email: 'srilakshmitextiles.kochi@example.com',
        shop_gst: '32ABCDE1234F1Z5',
        invoice_number: BILL_NUMBER,
      },
      template: {
        ...{ gstNumber: true, invoiceNumber: true, barcode: false },
        elementStyles: Object.fromEntries(Object.entries(fonts).map(([id, fontSize]) => [id, { fontSize }])),
      },
      settings: { charactersPerLine: 32 },
    });
    const shop = ['srilakshmitextiles.kochi@example', '.com', 'GST:', '32ABCDE1234F1Z5'];
    expect(lines.slice(0, 5)).toEqual([...shop, BILL_NUMBER]);
    expect(view.lines.find(({ role }) => role === 'separatorAfterBill')?.text).toBe('-'.repeat(16));
  });

  it('prints a figure that is wider than the paper in smaller letters', () => {
    const { view } = render({
      invoice: { invoice_number: BILL_NUMBER },
      template: { invoiceNumber: true, barcode: false, elementStyles: { billNumber: { fontSize: 32 } } },
      amountDue: 149_065.49,
      settings: { charactersPerLine: 24 },
    });
    // Picks the lines with a digit, here the bill number and the amount due. On 24 characters, the
    // 12 digits just fit at double width, which is 24 px. The 14 characters of the amount would
    // need 28, so they go down to 12 px.
    const sizes = view.lines.filter(({ text }) => /\d/.test(text)).map(({ text, size }) => [text, size]);
    expect(sizes).toEqual([
      [BILL_NUMBER, 24],
      ['Rs.1,49,065.49', 12],
    ]);
  });

  it('prints what a copy is for smaller than the name of the shop', () => {
    const { view } = render({
      invoice: { copy_label: 'GOODS COPY', shop_name: 'Meera' },
      template: { shopName: true, elementStyles: { shopName: { fontSize: 32 } } },
    });
    // The label of the copy comes first, above the name, and must not take over its larger size.
    expect(view.lines.slice(0, 2).map(({ size }) => size)).toEqual([14, 32]);
  });

  // The values 1, 2 and null each stand for a fixed size. Other numbers, also when given as text,
  // are pixels held between 8 and 32, so 7.5 becomes 8 and 40 becomes 32. A text that is no number
  // gives 16.
  it.each([
    [1, 11, 16],
    [2, 16, 24],
    [null, 22, 32],
    [7.5, 8, 12],
    ['15.5', 15.5, 23],
    [40, 32, 47],
    ['large', 16, 24],
  ])('reads the font size %j as %f px, drawn %i rows high', (fontSize, size, rows) => {
    // Going through JSON lets null and texts into the design, which the type would refuse but a
    // stored design can hold.
    const template: BillDesign = JSON.parse(
      JSON.stringify({ shopName: true, elementStyles: { shopName: { fontSize } } }),
    );
    const { view, images } = render({ invoice: { shop_name: 'Meera' }, template });
    expect(view.lines[0]?.size).toBe(size);
    expect(images[0]).toHaveLength(rows);
  });

  it("follows an older design's shared styles where an element has none of its own", () => {
    // Only the label is hidden, so the value must still print, and in the size of its own style.
    const elementStyles = { totalQty: { visible: false }, totalQtyValue: { fontSize: 16 } };
    const { view, lines } = render({ template: { elementStyles } });
    expect(lines).toEqual(['0']);
    expect(view.lines[1]?.segments?.[1]?.resolvedPrinterSize).toBe('Font A · 2×2');
  });

  it('still prints a receipt that scans on a computer that cannot draw text', async () => {
    const renderer = new ReceiptDocumentRenderer(new FontlessTextRenderer());
    const { body, lines, images } = render({
      ...sampleDocument(readStandardDesign(), { shop_name: 'Meera' }),
      renderer,
    });
    // These two are drawn as images when fonts work. Without them they must come out as lines in
    // the printer's own letters.
    expect(lines).toEqual(expect.arrayContaining(['Meera', 'GRAND TOTAL | Rs.538.00']));
    // The sample bill number 000000000123 with its check digit: 3 + 2 + 9 is 14, which leaves 6.
    expect(await scannedBarcodes(body)).toEqual(['0000000001236']);
    expect(images[0]?.at(-13)).toContain('#');

    const barsOnly = render({
      ...withBarcode({ barcodeType: 'CODE128' }),
      settings: { charactersPerLine: 24 },
      renderer,
    });
    expect(barsOnly.images[0]?.[0]).toHaveLength(192);
    expect(await scannedBarcodes(barsOnly.body)).toEqual([BILL_NUMBER]);
    // The usual renderer is at work here. The fallback is not meant for a missing bill number: the
    // error of checkRequest reaches the caller.
    expect(() => render({ template: { invoiceNumber: true } })).toThrow('Raster text is empty.');
  });
});

describe('barcodes', () => {
  it('draws an EAN-13 with its margins inside the image', async () => {
    const { body, images } = render(withBarcode({ topMargin: 20, bottomMargin: 40, barcodeShowHumanReadable: false }));
    expect(await scannedBarcodes(body)).toEqual(['2608090001235']);
    // Reduces each row to one character, blank or not: 20 rows of top margin, 95 with ink and 40
    // of bottom margin.
    expect(images[0]?.map((row) => (BLANK_ROW.test(row) ? '.' : '#')).join('')).toMatch(/^\.{20}#{95}\.{40}$/);
    // The margins are part of the image already, so feeding paper for them as well would double
    // them.
    expect(argumentsOf(body, 'ESC J')).toEqual([]);
    expect(render(withBarcode({})).images[0]).toHaveLength(119);
  });

  it.each([1, 2, 3])('keeps the digits whole under bars of %i dots', (barcodeModuleWidth) => {
    const style = { barcodeModuleWidth, barcodeTextFontSize: 32, alignment: 'LEFT' } as const;
    // The check digit of twelve eights is 8 too, so all thirteen digits have the same wide shape.
    const { view, images } = render(withBarcode(style, '888888888888'));
    const { guardBarHeight = 0, digits = [] } = view.lines.at(-1)?.ean13Layout ?? {};
    // Only the rows below the guard bars, where nothing but the digits has ink. The check for any
    // ink comes first, since blank rows would pass the loop too.
    const underBars = images[0]?.slice(guardBarHeight) ?? [];
    expect(underBars.join('')).toContain('#');
    // The first digit is left out because in an EAN-13 it stands beside the bars and not under
    // them. For the others, ink in the first or last column of their place would mean that a digit
    // is cut or touches its neighbour.
    for (const { x, width } of digits.slice(1)) {
      expect(underBars.map((row) => `${row[x]}${row[x + width - 1]}`).join('')).not.toContain('#');
    }
  });

  it('draws every symbol of code set B so that a scanner reads it', async () => {
    const everyCharacter = String.fromCharCode(...Array.from({ length: 95 }, (_, index) => 32 + index));
    // The 95 printable characters, from 32 to 126, in five runs of 19. The letter in front keeps
    // the first run from starting with a space.
    const runs = (everyCharacter.match(/.{19}/g) ?? []).map((run) => `A${run}`);
    // The symbols 95 to 102 stand for no character and occur only as check symbols.
    const highCheckSymbols = Array.from(`"#$%&'()`, (first) => `${first}N`);
    // With a quote and N, the check symbol is (104 + 1 × 2 + 2 × 46) mod 103 = 95, and each
    // following first character raises it by one, up to 102.
    for (const value of [...runs, ...highCheckSymbols]) {
      // A run of 20 characters takes 22 × 11 + 13 = 255 modules. At 6 dots each that is 1530 dots,
      // more than any receipt is wide, so the bars must also be narrowed to be readable.
      const { body } = render(withBarcode({ barcodeType: 'CODE128', barcodeModuleWidth: 6 }, value));
      expect(await scannedBarcodes(body)).toEqual([value]);
    }
  });

  it.each([
    ['EAN8', '9638507', `03${Buffer.from('96385074').toString('hex')}00`],
    ['CODE39', 'B 1-2', `04${Buffer.from('B 1-2').toString('hex')}00`],
  ] as const)("leaves %s to the printer's own generator", (barcodeType, value, command) => {
    // The seven digits of the EAN-8 go out as eight, with the check digit 4 added.
    expect(argumentsOf(render(withBarcode({ barcodeType }, value)).body, 'GS k')).toEqual([command]);
  });

  it('prints a scannable barcode where CODE39 would be wider than the paper', async () => {
    const receipt = withBarcode({ barcodeType: 'CODE39', barcodeModuleWidth: 3 });
    // Bars of 3 dots were asked for; the wider paper still takes CODE39 with bars of 2.
    expect(argumentsOf(render(receipt).body, 'GS w')).toEqual(['02']);
    const { body } = render({ ...receipt, settings: { charactersPerLine: 32 } });
    // The scan gives the twelve digits without a check digit, so the code that replaces CODE39 is
    // not an EAN-13.
    expect(await scannedBarcodes(body)).toEqual([BILL_NUMBER]);
  });

  // Each value breaks one rule of its type. The weighted sum of 890456789012 is 117, so its check
  // digit would be 3 and not 4; for 9638507 it would be 4 and not 5.
  it.each([
    ['EAN13', '8904567890124', 'EAN-13 checksum is invalid.'],
    ['EAN8', BILL_NUMBER, 'EAN-8 requires a numeric 7/8 digit value.'],
    ['EAN8', '96385075', 'EAN-8 checksum is invalid.'],
    ['CODE39', 'bill', 'CODE39 supports uppercase letters, numbers, spaces, and . - $ / + % only.'],
    ['CODE128', ' ', 'CODE128 requires a non-empty value.'],
    ['CODE128', 'Café', 'CODE128 supports printable ASCII characters only.'],
  ] as const)('warns instead of printing %s of "%s"', (barcodeType, value, reason) => {
    const { view, images } = render(withBarcode({ barcodeType }, value));
    expect(view.warnings).toEqual([
      `${reason} Bill numbers are numeric. Use EAN13 or CODE128 for the 12-digit bill number.`,
    ]);
    expect(images).toEqual([]);
  });
});

describe('the logo', () => {
  function logo(shop_logo_path: string, style: ElementStyle = {}, renderer?: ReceiptDocumentRenderer) {
    const template = { elementStyles: { shopLogo: { visible: true, ...style } } };
    // A renderer that was not given arrives as undefined, which still selects the new one of the
    // helper.
    return render({ invoice: { shop_logo_path }, template, renderer });
  }

  it('prints dark colours, and neither light nor transparent ones', () => {
    // The luminances of the first three are about 164, 117 and 170, and only those below 160
    // print. The last two are black with an alpha of about 51 and 77, and 64 is the least that
    // prints.
    const colors = ['rgb(255 150 0)', 'rgb(0 150 255)', 'rgb(170 170 170)', 'rgba(0,0,0,0.2)', 'rgba(0,0,0,0.3)'];
    const [row = ''] = logo(stripedPicture(120, 16, colors)).images[0] ?? [];
    // Each stripe is 24 dots wide and is read in its middle, away from blurred edges.
    expect(colors.map((_, stripe) => row[stripe * 24 + 12]).join('')).toBe('.#..#');
  });

  const unlocked = { lockAspectRatio: false, imageWidth: 120, imageHeight: 120 };
  // The picture is 200 × 100 with its middle half black. In a box of 120 × 120 it becomes 120 × 60
  // when contained. To cover the box it grows to 240 × 120 and loses 60 columns at each side,
  // which leaves only black. The first style asks for 1680 dots and is held to the width of the
  // paper.
  it.each<[ElementStyle, number, RegExp]>([
    [{ imageWidth: 560, imageScale: 3 }, 288, /^\.{143,145}#{286,290}\.{143,145}$/],
    [unlocked, 60, /^\.{29,31}#+\.{29,31}$/],
    [{ ...unlocked, imageFit: 'STRETCH' }, 120, /^\.{29,31}#+\.{29,31}$/],
    [{ ...unlocked, imageFit: 'COVER' }, 120, /^#{120}$/],
  ])('fits the picture to %j', (style, rows, pattern) => {
    const [image = []] = logo(stripedPicture(200, 100, ['white', 'black', 'black', 'white']), style).images;
    expect(image).toHaveLength(rows);
    // Row 30 exists in each of these images, and in the lowest one it is the middle.
    expect(image[30]).toMatch(pattern);
  });

  it('scales down a picture taller than the raster command can count', () => {
    // At the usual width of 120 dots the picture would be 240,000 rows high, while the command has
    // two bytes for the count.
    expect(logo(stripedPicture(2, 4000)).images[0]?.length).toBe(65_535);
  });

  // The first two hold a turned photo, one in each byte order: 400 × 100 when upright, so 120 dots
  // of width give 30 rows. The third is not on its side and stays 100 × 400, which gives 480.
  it.each([
    ['4d4d002a00000008000101120003000000010006000000000000', 30],
    ['49492a0008000000010012010300010000000800000000000000', 30],
    ['4d4d002a00000008000101120003000000010003000000000000', 480],
  ])('keeps the proportions of a photo with the Exif data %s', (exif, rows) => {
    const jpeg = newSurface(100, 400).canvas.toBuffer('image/jpeg');
    // The length 0x0022 is 34: its own 2 bytes, 6 of signature and 26 of Exif data. The search for
    // the frame jumps by it, so data of another length needs another value here.
    const segment = Buffer.from(`ffe10022457869660000${exif}`, 'hex');
    const photo = Buffer.concat([jpeg.subarray(0, 2), segment, jpeg.subarray(2)]);
    expect(logo(`data:image/jpeg;base64,${photo.toString('base64')}`).images[0]).toHaveLength(rows);
  });

  it('keeps no more of a large picture than the paper can show', () => {
    const { view, images } = logo(stripedPicture(2000, 1500));
    // A PNG holds its width at byte 16. The larger picture of 2000 × 1500 is kept as 768 × 576.
    expect(Buffer.from(view.lines[0]?.imageSrc?.split(',')[1] ?? '', 'base64').readUInt32BE(16)).toBe(768);
    expect(images[0]).toEqual(Array(90).fill('#'.repeat(120)));
  });

  it('is refused at saving when it is no picture or a huge one, unless it is stored already', () => {
    const dataUrl = (bytes: Buffer) => `data:image/png;base64,${bytes.toString('base64')}`;
    const { canvas } = newSurface(40, 30);
    const [png, jpeg] = [canvas.toBuffer('image/png'), canvas.toBuffer('image/jpeg')];
    // The picture is accepted while its header is still true. The bytes are changed only after
    // this.
    aShopProfile({ logoPath: dataUrl(jpeg) });
    // Writes 16000 for both width and height into the header, while the file stays small. The size
    // must therefore be judged by the header, before anything is decoded.
    png.write('00003e8000003e80', 16, 'hex');
    // In a JPEG frame the height and the width start 5 bytes after the marker.
    jpeg.write('3e803e80', jpeg.indexOf('ffc0', 0, 'hex') + 5, 'hex');
    // Puts a marker without a length right after the start. Reading the next bytes as its length
    // would miss the frame and its size.
    const withLoneMarker = Buffer.concat([Buffer.from('ffd8ff01', 'hex'), jpeg.subarray(2)]);

    const huge = 'The logo is too large: 16000 × 16000 pixels. Use at most 5000 × 5000.';
    const unreadable = 'The logo is not a readable PNG or JPEG picture. Choose another file.';
    for (const [bytes, reason] of [
      [png, huge],
      [jpeg, huge],
      [withLoneMarker, huge],
      [Buffer.from('Dear sir'), unreadable],
    ] as const) {
      expect(() => aShopProfile({ logoPath: dataUrl(bytes) })).toThrow(reason);
    }
    // Written straight into the table, past the check at saving. Saving the same logo again must
    // then work, or the rest of the profile could no longer be changed.
    execute('UPDATE shop_profiles SET logo_path = ?', [dataUrl(png)]);
    aShopProfile({ logoPath: dataUrl(png) });
    // The receipt still refuses the stored picture, but with a warning instead of an error.
    expect(logo(dataUrl(png)).view.warnings).toEqual([`Logo could not be loaded: ${huge}`]);
  });

  it('tries a missing file again at the next receipt', () => {
    // Both receipts share one renderer, so a remembered failure would show in the second.
    const renderer = new ReceiptDocumentRenderer();
    const file = path.join(shop.folder, 'logo.png');
    expect(logo(file, {}, renderer).view.warnings).toEqual(['Logo could not be loaded: Image is empty.']);
    // Only the part of the data URL after the comma is the picture, and it is decoded while being
    // written.
    fs.writeFileSync(file, stripedPicture(10, 10).split(',')[1] ?? '', 'base64');
    expect(logo(file, {}, renderer).images).toHaveLength(1);
  });
});
