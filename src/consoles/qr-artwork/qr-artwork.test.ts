/*
 * Pins the rules of QR cards by example: how designs are completed or refused, how a card shares
 * out its room, how files are named and how the print density gets into image bytes. Nothing is
 * drawn, so no canvas is needed: the layout gets plain designs, the text fitting gets a made-up
 * measure, and the density functions get bytes put together from hexadecimal. Two targets, with
 * and without a table, serve the tests of cards and file names.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { layOut, readable } from './card-layout';
import { fitText } from './fitted-text';
import { jpegDensity, pngDensity } from './image-density';
import { type DesignInput, defaults, dimensions, normalize, presets } from './qr-design';
import { filename, interpolate, type QrTarget } from './qr-target';

const target: QrTarget = {
  id: 42,
  company: { name: 'Café Uno' },
  outlet: { name: 'Branch 2' },
  table: { name: 'A 1', code: 'T01' },
};
const online: QrTarget = { ...target, table: null };

describe('a design', () => {
  test('is completed, and stays as it is from then on', () => {
    assert.deepEqual(normalize(), defaults);
    const pixels = { size_mode: 'px', title: ' Scan\nhere ', accent: 'blue', ink: '#ABCDEF', font: 'odd', other: 1 };
    const design = normalize(pixels);
    const { width_mm, height_mm, title, accent, ink, font } = design;
    // In pixel mode the millimetres follow from the pixels: the default 1181 at 300 dpi gives 1181
    // / 300 * 25.4, which is 99.991 and not the default 100.
    assert.deepEqual([width_mm, height_mm], [99.99133333333333, 150.0293333333333]);
    assert.deepEqual([title, accent, ink, font], ['Scan here', '#0969b5', '#ABCDEF', 'modern']);
    assert.deepEqual(Object.keys(design), Object.keys(defaults));
    assert.deepEqual(normalize(JSON.parse(JSON.stringify(design))), design);
    // Sizes may be texts. 297 / 25.4 * 300 is 3507.9, rounded to 3508; with 4961 down that makes
    // 17.4 megapixels, still allowed.
    assert.equal(dimensions({ width_mm: '297', height_mm: '420', dpi: '300' }).width, 3508);
  });

  // The message shows which check stopped an input, as 700 dpi would fail the later list of
  // resolutions too. The large print is barely over the limit: with bleed it has 3579 by 5031
  // pixels, or 18,005,949.
  const refused: [what: string, input: DesignInput, message: RegExp][] = [
    ['a frame that only every object has', { style: 'constructor' }, /^Choose a frame style\.$/],
    ['unknown units', { size_mode: 'inch' }, /^Choose millimeters or pixels/],
    ['too fine a resolution', { dpi: 700 }, /^dpi must be between 150 and 600\.$/],
    ['an odd resolution', { dpi: 200 }, /^Choose a supported DPI and bleed\.$/],
    ['no width', { width_mm: 'wide' }, /^width mm must be between 20 and 600\.$/],
    ['too large a print', { width_mm: 297, height_mm: 420, bleed_mm: 3 }, /exceeds 18 megapixels/],
    ['half a pixel', { size_mode: 'px', width_px: 800.5 }, /^Pixel dimensions must be whole numbers\.$/],
    ['bleed of exact pixels', { size_mode: 'px', bleed_mm: 3 }, /^Use millimeter sizing/],
    ['a long headline', { title: 'x'.repeat(121) }, /within 120 characters/],
    ['a logo from nowhere', { logo_source: 'web' }, /^Choose a logo source\.$/],
  ];
  for (const [what, input, message] of refused)
    test(`is refused with ${what}`, () => assert.throws(() => normalize(input), { message }));
});

describe('a card', () => {
  const qrOf = (input: DesignInput, card = target) => layOut(card, normalize(input), true).qr;
  // Gives left, top and side in the order of the object's keys, without the noise of
  // floating-point sums.
  const rounded = (box: object) => Object.values(box).map(value => Math.round(value * 100) / 100);

  test('gives the code what its other lines leave', () => {
    // On a card 100 wide, 20.5 + 59 + 20.5 is 100, so the code stands in the middle. The line with
    // the table's code costs it 6 of its side. On the wide card it moves to the right, 8 from
    // three edges.
    assert.deepEqual(rounded(qrOf({})), [20.5, 68, 59]);
    assert.deepEqual(rounded(qrOf({ show_code: true })), [23.5, 68, 53]);
    assert.deepEqual(rounded(qrOf({ width_mm: 300, height_mm: 100 })), [208, 8, 84]);
    assert.deepEqual(rounded(qrOf({ qr_only: true })), [4, 29, 92]);
    assert.throws(() => qrOf({ width_mm: 50, height_mm: 50 }), { message: /^The QR has too little room/ });
  });

  test('says nothing twice, and leaves out what its target has not', () => {
    const textsOf = (card: QrTarget, input: DesignInput = {}) =>
      layOut(card, normalize({ title: '', subtitle: '', footer: '', ...input }), false).texts.map(({ text }) => text);
    assert.deepEqual(textsOf(target, { show_code: true }), ['Café Uno', 'Branch 2', 'A 1', 'No. T01']);
    // The outlet bears the company's name here, and without a table the label and the number are
    // empty, so one text is left.
    assert.deepEqual(textsOf({ ...online, outlet: target.company }, { show_code: true }), ['Café Uno']);
    // Names in braces match by exact case, so {Table} stays. A missing table or code leaves
    // nothing, but the blanks around it remain.
    assert.equal(interpolate('{outlet}, {table} {Table} {code}', online), 'Branch 2,  {Table} ');
  });

  test('keeps its texts readable on any colour', () => {
    assert.equal(readable('#ffffff', '#ffffff'), '#142c3f');
    assert.equal(readable('#333333', '#000000'), '#ffffff');
    const dark = Object.entries(presets).filter(([, { accent }]) => readable('#ffffff', accent) !== '#ffffff');
    assert.deepEqual(
      dark.map(([style]) => style),
      ['arch'],
    );
  });

  test('makes long texts smaller until two lines hold them', () => {
    const measure = (text: string) => text.length / 2;
    const fit = (text: string) => fitText({ text, width: 20, height: 10, size: 4 }, measure);
    assert.deepEqual(fit('0123456789'), { size: 4, lines: ['0123456789'] });
    assert.deepEqual(fit('012345678 abc'), { size: 4, lines: ['012345678', 'abc'] });
    const { size, lines } = fit('x'.repeat(60));
    assert.equal(lines.join('').length, 60);
    // Two lines of 30 characters measure 15 each at size 1, so a width of 20 allows at most 20 /
    // 15, about 1.33.
    assert.ok(lines.length === 2 && size > 1.2 && size < 1.34, `${size}`);
    assert.ok(fit('x'.repeat(5000)).lines.length > 2);
  });
});

test('a file is named after its table, in letters that every system has', () => {
  for (const design of [defaults, {}, undefined])
    assert.equal(filename(target, design, 'png'), 'cafe-uno-branch-2-a-1-t01-signature-42.png');
  assert.equal(filename(online, defaults, 'jpeg'), 'cafe-uno-branch-2-online-outlet-signature-42.jpg');
  const long = { ...target, table: { name: '桌'.repeat(9) + 'x'.repeat(200), code: '' } };
  // The name is cut at 170 characters, and ".png" adds 4.
  assert.equal(filename(long, defaults, 'png').length, 174);
});

describe('the density in a file', () => {
  const joined = (parts: Uint8Array[]) => Buffer.concat(parts).toString('hex');
  const bytes = (hex: string) => Uint8Array.from(Buffer.from(hex, 'hex'));
  const signature = '89504e470d0a1a0a';
  // Two hexadecimal digits make one byte, so the length in front is half that of the text: '01'
  // counts as 1.
  const chunk = (type: string, data = '') =>
    `${(data.length / 2).toString(16).padStart(8, '0')}${Buffer.from(type).toString('hex')}${data}00000000`;
  const at300 = '000000097048597300002e2300002e230178a53f76';

  test('of a PNG stands once, behind its header', () => {
    const file = signature + chunk('IHDR', '01') + chunk('pHYs', '02') + chunk('IEND');
    assert.equal(joined(pngDensity(bytes(file), 300)), signature + chunk('IHDR', '01') + at300 + chunk('IEND'));
    // Without its last two digits the chunk is one byte shorter than the length it states.
    const cut = signature + chunk('IHDR', 'aa'.repeat(20)).slice(0, -2);
    assert.throws(() => pngDensity(bytes(cut), 300), { message: 'PNG export is incomplete.' });
  });

  test('of a JPEG changes its first segment, or comes before all others', () => {
    const segment = (density: string) => `ffe000104a46494600${density}0000`;
    const rest = 'ffdb0003aaffda0002bb';
    assert.equal(
      joined(jpegDensity(bytes(`ffd8${segment('01010000010001')}${rest}`), 600)),
      `ffd8${segment('01010102580258')}${rest}`,
    );
    assert.equal(joined(jpegDensity(bytes(`ffd8${rest}`), 300)), `ffd8${segment('010201012c012c')}${rest}`);
  });
});
