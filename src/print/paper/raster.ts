/*
 * Draws a document as one-bit dots and packs such dots into ESC/POS commands. `rasterizeSvg` gives
 * the raster that `escPosRasterBands` takes; both keep to the same greatest height, but only the
 * first reports it as `TicketTooLong`, which callers can tell from other failures.
 */
import { drawnRaster } from '../../shared/printing/one-bit-raster';
import type { Raster } from '../labels/label-commands';

/** Printers lose the end of longer pictures. */
const MOST_ROWS = 7000;
/** What printers take in one command. */
const BAND_ROWS = 192;
/**
 * 896 dots, at eight to a byte.
 */
const MOST_ROW_BYTES = 112;

export class TicketTooLong extends Error {
  constructor() {
    super('This ticket is too long for one thermal raster. Use Print with system to print the complete ticket.');
  }
}

/** A drawn document as black and white dots. */
export async function rasterizeSvg(svg: string, width: number, height: number): Promise<Raster> {
  if (height > MOST_ROWS) throw new TicketTooLong();
  const bytes = await drawnRaster({ svg, width, height }, isBlack, 'The print layout could not be rasterized.');
  return { width, height, bytes };
}

export function isBlack(red: number, green: number, blue: number, alpha: number): boolean {
  return alpha > 20 && 0.299 * red + 0.587 * green + 0.114 * blue < 185;
}

/** The same as ESC/POS commands, in bands that a printer's memory can hold. */
export function escPosRasterBands({ width, height, bytes }: Raster): Uint8Array {
  // A width that isn't a multiple of 8 gives a fraction here, which `isWhole` refuses.
  const rowBytes = width / 8;
  const isValid = isWhole(rowBytes, MOST_ROW_BYTES) && isWhole(height, MOST_ROWS) && bytes.length === rowBytes * height;
  if (!isValid) throw new Error('Receipt raster dimensions are invalid.');

  const stream = new Uint8Array(2 + bytes.length + 8 * Math.ceil(height / BAND_ROWS));
  stream.set([0x1b, 0x40]);
  let at = 2;
  for (let row = 0; row < height; row += BAND_ROWS) {
    const rows = Math.min(BAND_ROWS, height - row);
    // Width in bytes and rows each take a low and a high byte. The high ones can stay 0 because
    // 112 and 192 fit in one byte; a band of more than 255 rows would need its own.
    stream.set([0x1d, 0x76, 0x30, 0, rowBytes, 0, rows, 0], at);
    stream.set(bytes.subarray(row * rowBytes, (row + rows) * rowBytes), at + 8);
    at += 8 + rows * rowBytes;
  }
  return stream;
}

function isWhole(value: number, most: number): boolean {
  return Number.isInteger(value) && value >= 1 && value <= most;
}
