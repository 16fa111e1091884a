/*
 * Checks stickers from a printer's record to the finished page. The first group covers settings,
 * dot sizes and the exact bytes of each printer language; the second covers how text is fitted,
 * how many stickers an order gives and what they say. The last draws stickers into a test page,
 * with the printer put on globalThis for as long as that group runs.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw } from '../../shared/page/html';
import { receiptData } from '../document/receipt.fixture';
import { itemLabelJobs, itemLabelText, renderItemLabels } from './item-labels';
import { encode } from './label-commands';
import { svg } from './label-picture';
import { labelPrinter } from './label-printer';
import { geometry, type LabelPrinter, settings } from './label-settings';

/**
 * Latin-1 gives each byte one character of the same code, so binary commands can be compared with
 * a string literal.
 */
const latin = (bytes: Uint8Array) => Buffer.from(bytes).toString('latin1');

describe('a label printer', () => {
  test('what its record lacks or gets wrong has a default', () => {
    const standard = { label_size: '40x30', printer_language: 'escpos', label_dpi: 203, label_gap_mm: 2 };
    // Each pair has a record and what then differs from the standard. A gap is held between 0 and
    // 6, so 9 becomes 6 and -1 becomes 0. An empty gap counts as 0, not as the default 2, because
    // only null and undefined are taken as lacking.
    const cases: [object | null, object][] = [
      [null, {}],
      [{ label_size: '90x90', printer_language: 'basic', label_dpi: 600, label_gap_mm: 9 }, { label_gap_mm: 6 }],
      [
        { label_dpi: '300', label_gap_mm: '' },
        { label_dpi: 300, label_gap_mm: 0 },
      ],
      [{ label_gap_mm: -1 }, { label_gap_mm: 0 }],
      [{ label_gap_mm: 'wide' }, { label_gap_mm: 0 }],
    ];
    for (const [device, differs] of cases)
      assert.deepEqual(settings(device as LabelPrinter), { ...standard, ...differs });
  });

  test('its dots come in whole bytes', () => {
    const sizes = (['40x30', '60x40', '50x20'] as const).flatMap(label_size =>
      [203, 300].map(label_dpi => {
        const { width, height } = geometry({ label_size, label_dpi });
        return `${width}x${height}`;
      }),
    );
    // Widths are rounded down to a multiple of 8, heights to the nearest dot. 40 mm at 203 dpi are
    // 319.7 dots, which hold 39 whole bytes, so 312; 30 mm are 239.8 dots, so 240.
    assert.deepEqual(sizes, ['312x240', '472x354', '472x320', '704x472', '392x160', '584x236']);
  });

  test('it gets the commands of its own language', () => {
    const { width, height } = geometry(null);
    // The complement of 0xa5 is 0x5a, so the test can see which language turns the dots round.
    const bytes = new Uint8Array((width / 8) * height).fill(0xa5);
    const commands = (printer_language: 'tspl' | 'zpl' | 'cpcl' | 'escpos' | 'system') =>
      latin(encode({ width, height, bytes }, { printer_language }));
    const dots = latin(bytes);
    // The size stands in the header with its low byte first: \x27\0 is 39 bytes a row and \xf0\0
    // is 240 rows.
    assert.equal(commands('escpos'), `\x1b@\x1dv0\0\x27\0\xf0\0${dots}`);
    assert.equal(
      commands('tspl'),
      `SIZE 40 mm,30 mm\r\nGAP 2 mm,0 mm\r\nDIRECTION 1\r\nCLS\r\nBITMAP 0,0,39,240,0,${'\x5a'.repeat(9360)}\r\nPRINT 1,1\r\n`,
    );
    assert.equal(commands('zpl'), `^XA^PW312^LL240^LH0,0^FO0,0^GFA,9360,9360,39,${'A5'.repeat(9360)}^FS^PQ1^XZ`);
    assert.equal(commands('cpcl'), `! 0 200 200 240 1\r\nPAGE-WIDTH 312\r\nCG 39 240 0 0 ${dots}\r\nFORM\r\nPRINT\r\n`);
    assert.throws(() => commands('system'), { message: 'Use the system printer driver for this label printer.' });
    // The raster was made for 312 by 240 dots, while a 60x40 label has 472 by 320.
    assert.throws(() => encode({ width, height, bytes }, { label_size: '60x40' }), {
      message: 'Sticker raster dimensions do not match the configured label.',
    });
  });
});

describe('a sticker', () => {
  // Reads the font size of every row back from the picture. Without a device the label is 40x30 at
  // 203 dpi.
  const sizesOf = (values: string[]) =>
    [...svg(values, null).svg.matchAll(/font-size="([\d.]+)"/g)].map(([, size]) => size);

  test('is in the largest text that fits, the item larger than the rest', () => {
    assert.deepEqual(sizesOf(Array(9).fill('a')).slice(0, 3), ['20', '20', '23']);
    // Ten rows at 19 would need 228 of the 216 dots there are; at 18 they need exactly 216.
    assert.equal(sizesOf(Array(10).fill('a'))[0], '18');
    // Even at the smallest size, 9, a row holds 51 of these letters, so 2000 take 40 rows where 20
    // fit.
    assert.throws(() => svg(['a'.repeat(2000)], null), {
      message: 'Item details do not fit this sticker. Choose a larger label or shorten the item note.',
    });
    // A line break, here of two characters, becomes a single dot between spaces, and markup in a
    // note is escaped.
    assert.match(svg(['no ice\r\n<extra>'], null).svg, />no ice · &lt;extra&gt;</);
  });

  test('is made for every unit, and says which one it is', () => {
    const withQuantities = (...quantities: number[]) =>
      receiptData('label', {
        order: { order_number: 'S-1', lines: quantities.map(quantity => ({ quantity, item_name: 'Teh' })) },
      });
    const data = withQuantities(2.5, 0, 0.1 * 30);
    const numbers = itemLabelJobs(data).map(label => itemLabelText(label, data).at(-1));
    // A part of a piece gets a sticker of its own, so 2.5 gives three, and a quantity of 0 still
    // gives one. The numbering starts again with each line.
    assert.deepEqual(numbers, ['1/3', '2/3', '3/3', '1/1', '1/3', '2/3', '3/3']);
    // The limit holds for the order as a whole, not for a line: 300 and 200 together are just
    // allowed, one more is not.
    assert.equal(itemLabelJobs(withQuantities(300, 200)).length, 500);
    assert.throws(() => itemLabelJobs(withQuantities(300, 201)), {
      message: 'Print labels in batches of 500 or fewer.',
    });
  });

  test('has one for what is weighed, however many grams it has, unlike sets', () => {
    const lines = [
      { quantity: 650, item_name: 'Gelato', sale_unit: 'g', sale_unit_amount: 1 },
      { quantity: 2, item_name: 'Paket', sale_unit: 'combo', sale_unit_amount: 1 },
    ];
    const data = receiptData('label', { order: { order_number: 'S-1', lines } });
    // Leaves out the outlet and the order number, which come first on every sticker here.
    const texts = itemLabelJobs(data).map(label => itemLabelText(label, data).slice(2));
    // The weighed line keeps its 650 g on its one sticker, while two sets give two stickers.
    assert.deepEqual(texts, [
      ['Gelato', '650 g', '1/1'],
      ['Paket', '1/2'],
      ['Paket', '2/2'],
    ]);
  });

  test('names the item with what was chosen, and no price; a set has one with its parts', () => {
    const data = receiptData('label');
    // With two sets ordered, each sticker must name all parts of one set, and the parts must not
    // get stickers of their own.
    data.order.lines![1]!.quantity = 2;
    const texts = itemLabelJobs(data).map(label => itemLabelText(label, data).slice(2).join(', '));
    assert.deepEqual(texts, [
      'Es Kopi, Manis, Boba, "Sedikit es", 1/2',
      'Es Kopi, Manis, Boba, "Sedikit es", 2/2',
      'Paket Pagi, 1× Roti Bakar · Cokelat, 1× Teh · "Panas", 1/2',
      'Paket Pagi, 1× Roti Bakar · Cokelat, 1× Teh · "Panas", 2/2',
    ]);
  });
});

describe('stickers on the receipt page', () => {
  usePage('<main></main>');
  // The code under test takes the printer from globalThis when it draws, so it has to be there
  // before the test runs.
  before(() => {
    globalThis.NalvoLabelPrinter = labelPrinter;
  });
  // Takes the printer away again, so that it doesn't stay behind for tests that run later in the
  // same process.
  after(() => {
    globalThis.NalvoLabelPrinter = undefined;
  });

  test('each fills a page of its size, in the merchant’s own words', () => {
    const stage = document.querySelector('main')!;
    const withLabels = (label_size: '40x30' | '60x40') =>
      draw(stage, renderItemLabels(receiptData('label', { profile: { printer_device: { label_size } } })));
    // Draws in two sizes one after the other: the second must rewrite the page style that the
    // first added, since two of them could disagree about the size of the page.
    withLabels('40x30');
    withLabels('60x40');
    assert.equal(stage.querySelectorAll('.thermal-receipt.item-label[data-no-translate] svg').length, 3);
    assert.equal(document.querySelectorAll('#fixed-label-page').length, 1);
    assert.match(document.querySelector('#fixed-label-page')!.textContent!, /size: 60mm 40mm/);
  });
});
