/*
 * Turns a one-bit picture of a sticker into the bytes that make a label printer print it. encode
 * works out the label's size and language from the device, refuses a raster of any other size, and
 * lets the entry for that language in COMMANDS lay out commands and dots as a list of parts.
 * bytesOf then joins the parts into one array, so an entry can mix text, numbers and picture bytes
 * without counting them.
 */
import { geometry, type LabelGeometry, type LabelLanguage, type LabelPrinter } from './label-settings';

/** A picture of one bit a dot, each row in whole bytes. */
export interface Raster {
  width: number;
  height: number;
  bytes: Uint8Array;
}

const LINE_END = '\r\n';

/** What the printer must be told to print this sticker once. */
export function encode(raster: Raster, device: LabelPrinter): Uint8Array {
  const label = geometry(device);
  const { width, height, printer_language } = label;
  // The printer is told the size before it gets the dots, so a wrong length would make it read
  // commands as picture or picture as commands. 312 by 240 dots need 39 × 240 = 9360 bytes.
  if (raster.width !== width || raster.height !== height || raster.bytes.length !== (width / 8) * height)
    throw new Error('Sticker raster dimensions do not match the configured label.');
  return bytesOf(COMMANDS[printer_language](label, raster.bytes));
}

type Parts = (string | Uint8Array | number[])[];

const COMMANDS: Record<LabelLanguage, (label: LabelGeometry, dots: Uint8Array) => Parts> = {
  escpos: ({ width, height }, dots) => [
    [0x1b, 0x40, 0x1d, 0x76, 0x30, 0, ...lowHigh(width / 8), ...lowHigh(height)],
    dots,
  ],
  // The complement is negative, but a Uint8Array keeps only its low eight bits: ~0xa5 is -166 and
  // is stored as 0x5a.
  tspl: ({ width_mm, height_mm, label_gap_mm, width, height }, dots) => [
    lines(`SIZE ${width_mm} mm,${height_mm} mm`, `GAP ${label_gap_mm} mm,0 mm`, 'DIRECTION 1', 'CLS'),
    `BITMAP 0,0,${width / 8},${height},0,`,
    // Here a set bit stays white.
    dots.map(byte => ~byte),
    LINE_END,
    lines('PRINT 1,1'),
  ],
  // The counts are those of the picture's bytes, not of the hexadecimal digits, which are twice as
  // many.
  zpl: ({ width, height }, dots) => [
    `^XA^PW${width}^LL${height}^LH0,0^FO0,0^GFA,${dots.length},${dots.length},${width / 8},`,
    hexadecimal(dots),
    '^FS^PQ1^XZ',
  ],
  cpcl: ({ width, height }, dots) => [
    lines(`! 0 200 200 ${height} 1`, `PAGE-WIDTH ${width}`),
    `CG ${width / 8} ${height} 0 0 `,
    dots,
    LINE_END,
    lines('FORM', 'PRINT'),
  ],
  system: () => {
    throw new Error('Use the system printer driver for this label printer.');
  },
};

function lines(...commands: string[]): string {
  return commands.map(command => command + LINE_END).join('');
}

/**
 * The low byte goes first: 472 rows become [216, 1], as 1 × 256 + 216 = 472.
 */
function lowHigh(value: number): [number, number] {
  return [value & 0xff, value >> 8];
}

/**
 * Without the padding a byte such as 0x0a would give one digit and shift all that follow.
 */
function hexadecimal(bytes: Uint8Array): string {
  return Array.from(bytes, byte => byte.toString(16).padStart(2, '0'))
    .join('')
    .toUpperCase();
}

function bytesOf(parts: Parts): Uint8Array {
  const encoder = new TextEncoder();
  const pieces = parts.map(part => (typeof part === 'string' ? encoder.encode(part) : part));
  const all = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    all.set(piece, at);
    at += piece.length;
  }
  return all;
}
