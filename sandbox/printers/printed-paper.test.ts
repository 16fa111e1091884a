/*
 * Sends pictures through the print encoders and reads the commands back with printedPieces,
 * expecting the same dots. Broken commands must throw instead of giving a piece.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { labelPrinter } from '../../src/print/labels/label-printer';
import { escPosRasterBands } from '../../src/print/paper/raster';
import { toBase64 } from '../../src/shared/base64';
import { printedPieces } from './printed-paper';
import { commandsFor } from './printer-commands';

const DEVICE = { transport: 'tcp', host: '10.0.0.9', port: 9100 } as const;

/** A picture in which every byte differs from its neighbours; it holds the codes of commands, too. */
const picture = (width: number, height: number) => ({
  width,
  height,
  bytes: Uint8Array.from({ length: (width / 8) * height }, (_, index) => (index * 7) % 251),
});

test('a long receipt goes out in bands, and comes out in one piece', () => {
  const receipt = picture(576, 500);
  const stream = escPosRasterBands(receipt);
  // A row is 576 / 8 = 72 bytes, so 500 rows take 36,000. The start command adds 2, and three
  // bands of 192, 192 and 116 rows add a header of 8 each.
  assert.equal(stream.length, 36_026);
  assert.deepEqual([...stream.subarray(0, 10)], [0x1b, 0x40, 0x1d, 0x76, 0x30, 0, 0x48, 0, 0xc0, 0]);
  const job = { device: DEVICE, dataBase64: toBase64(stream), cut: true, footerMarginMm: 40, soundAfterPrint: true };
  const [piece, ...others] = printedPieces(commandsFor(job));
  // The footer of 40 mm at 8 dots each adds 320 blank rows to the 500. The buzzer comes after the
  // cut and must not start a second piece.
  assert.deepEqual([piece!.width, piece!.height, piece!.cut, others.length], [576, 820, true, 0]);
  assert.deepEqual(piece!.bytes.subarray(0, receipt.bytes.length), receipt.bytes);
});

test('label printers of every language print the same sticker', () => {
  const sticker = picture(312, 240);
  for (const printer_language of ['tspl', 'zpl', 'cpcl', 'escpos'] as const) {
    const [piece] = printedPieces(labelPrinter.encode(sticker, { printer_language }));
    assert.deepEqual([piece!.width, piece!.height, piece!.cut], [312, 240, false], printer_language);
    assert.deepEqual(piece!.bytes, sticker.bytes, printer_language);
  }
});

test('commands of the wrong kind or length come out as garbage', () => {
  const stream = escPosRasterBands(picture(576, 20));
  // In turn: a picture that stops halfway, an unknown command, and control codes where text
  // belongs.
  for (const broken of [stream.subarray(0, 900), Uint8Array.of(0x1b, 0x99), Uint8Array.of(1, 2, 3)])
    assert.throws(() => printedPieces(broken));
  assert.equal(printedPieces(commandsFor({ device: DEVICE, text: 'Kuvo POS\n' }))[0]!.text, 'Kuvo POS\n');
});
