/*
 * Turns a text into a QR code and writes it as a greyscale PNG, chunk by chunk, with nothing but
 * zlib.
 */
import { crc32, deflateSync } from 'node:zlib';
import encodeQR from 'qr';

const SCALE = 6;

/** A QR code as a PNG in a data address. */
export function qrPicture(text: string): string {
  const rows = encodeQR(text, 'raw', { ecc: 'high', border: 4, scale: SCALE });
  // The code is square, so one number serves as width and height.
  const size = rows.length;
  const header = Buffer.alloc(13);
  header.writeUInt32BE(size, 0);
  header.writeUInt32BE(size, 4);
  // 8 bits a dot, greys.
  header.set([8, 0, 0, 0, 0], 8);
  // PNG wants a filter byte before each row of dots; 0 means the row is stored unfiltered.
  const dots = Buffer.concat(rows.map(row => Buffer.from([0, ...row.map(dark => (dark ? 0 : 255))])));
  const parts = [part('IHDR', header), part('IDAT', deflateSync(dots)), part('IEND', Buffer.alloc(0))];
  const png = Buffer.concat([Buffer.from('89504e470d0a1a0a', 'hex'), ...parts]);
  return `data:image/png;base64,${png.toString('base64')}`;
}

function part(name: string, data: Buffer): Buffer {
  const length = Buffer.alloc(4);
  length.writeUInt32BE(data.length);
  const body = Buffer.concat([Buffer.from(name), data]);
  const check = Buffer.alloc(4);
  // The checksum covers the chunk's name and data, but not its length.
  check.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, check]);
}
