import read from 'qr/decode.js';

type Picture = Pick<ImageData, 'data' | 'width' | 'height'>;

/** The text of a QR code in a picture, dark on light or light on dark. */
export function decodeQr(picture: Picture): string | null {
  return (
    textIn(picture) ??
    textIn({ ...sizeOf(picture), data: picture.data.map((dot, at) => (at % 4 === 3 ? dot : 255 - dot)) })
  );
}

const sizeOf = ({ width, height }: Picture) => ({ width, height });

function textIn({ data, width, height }: Picture): string | null {
  try {
    return read({ data, width, height }) || null;
  } catch {
    return null;
  }
}
