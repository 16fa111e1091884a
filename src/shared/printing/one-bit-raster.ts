const WHITE = 0xffffffff;

/**
 * Packs a drawn picture as printers take it: row by row, each row in whole bytes, the leftmost dot in the highest bit,
 * 1 for black. The width is a multiple of 8.
 */
export function packRaster(
  { data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>,
  isBlack: (red: number, green: number, blue: number, alpha: number) => boolean,
): Uint8Array {
  const bytes = new Uint8Array((width / 8) * height);
  const dots = new Uint32Array(data.buffer, data.byteOffset, width * height);
  for (let dot = 0, at = 0; dot < dots.length; dot++, at += 4) {
    // Most of a document is blank paper.
    if (dots[dot] !== WHITE && isBlack(data[at]!, data[at + 1]!, data[at + 2]!, data[at + 3]!))
      bytes[dot >> 3]! |= 0x80 >> (dot & 7);
  }
  return bytes;
}
