import { textToBase64 } from '../base64';

const WHITE = 0xffffffff;

type IsBlack = (red: number, green: number, blue: number, alpha: number) => boolean;

/** A drawing as printers take it; `failure` is told when the browser can't draw it. */
export async function drawnRaster(
  { svg, width, height }: { svg: string; width: number; height: number },
  isBlack: IsBlack,
  failure: string,
): Promise<Uint8Array> {
  const picture = new Image();
  await new Promise((done, fail) => {
    picture.onload = done;
    picture.onerror = () => fail(new Error(failure));
    // Under the address that the page shows it by, the browser has the picture laid out already.
    picture.src = `data:image/svg+xml;base64,${textToBase64(svg)}`;
  });
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, width, height);
  context.drawImage(picture, 0, 0, width, height);
  return packRaster(context.getImageData(0, 0, width, height), isBlack);
}

/**
 * Packs a drawn picture: row by row, each row in whole bytes, the leftmost dot in the highest bit, 1 for black. The
 * width is a multiple of 8.
 */
export function packRaster(
  { data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>,
  isBlack: IsBlack,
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
