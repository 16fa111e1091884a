/** Parts of a file, in their order. */
type Parts = Uint8Array<ArrayBuffer>[];

const INCH = 0.0254;
const SIGNATURE = 8;

/** A PNG that says how many pixels make a metre; what it said before goes. */
export function pngDensity(file: Uint8Array<ArrayBuffer>, dpi: number): Parts {
  // The offset matters: the array may be a window into a larger buffer.
  const view = new DataView(file.buffer, file.byteOffset, file.length);
  const parts: Parts = [file.subarray(0, SIGNATURE)];
  let isTold = false;
  for (let at = SIGNATURE; file.length - at >= 12; ) {
    // A chunk is its data plus 12 bytes: length, type and checksum, 4 each.
    const end = at + view.getUint32(at) + 12;
    if (end > file.length) throw new Error('PNG export is incomplete.');
    const type = String.fromCharCode(...file.subarray(at + 4, at + 8));
    if (type !== 'pHYs') parts.push(file.subarray(at, end));
    // The density must stand before the image data, and right after IHDR it does.
    if (type === 'IHDR' && !isTold) {
      parts.push(densityChunk(dpi));
      isTold = true;
    }
    at = end;
  }
  return parts;
}

function densityChunk(dpi: number): Uint8Array<ArrayBuffer> {
  const chunk = new Uint8Array(21);
  const view = new DataView(chunk.buffer);
  // 300 dpi gives 300 / 0.0254, rounded to 11811 pixels per metre.
  const perMetre = Math.round(dpi / INCH);
  view.setUint32(0, 9);
  chunk.set([0x70, 0x48, 0x59, 0x73], 4);
  view.setUint32(8, perMetre);
  view.setUint32(12, perMetre);
  chunk[16] = 1;
  // The checksum covers type and data, bytes 4 to 16, but not the length, so it comes after they
  // are filled.
  view.setUint32(17, checksum(chunk.subarray(4, 17)));
  return chunk;
}

/** CRC-32, bit by bit: it is for a few bytes. */
function checksum(bytes: Uint8Array): number {
  let rest = ~0;
  for (const byte of bytes) {
    rest ^= byte;
    for (let bit = 0; bit < 8; bit++) rest = (rest >>> 1) ^ (rest & 1 ? 0xedb88320 : 0);
  }
  return ~rest >>> 0;
}

const JFIF = [0x4a, 0x46, 0x49, 0x46, 0];

/** A JPEG that says how many dots make an inch. */
export function jpegDensity(file: Uint8Array<ArrayBuffer>, dpi: number): Parts {
  const view = new DataView(file.buffer, file.byteOffset, file.length);
  // Unit 1 means dots per inch; both densities follow, high byte first: 300 becomes 1, 44.
  const dots = [1, dpi >> 8, dpi & 255, dpi >> 8, dpi & 255];
  // A segment's length counts its own two bytes but not the two of the marker.
  for (let at = 2; file.length - at > 4; at += 2 + view.getUint16(at + 2)) {
    const marker = file[at + 1]!;
    if (file[at] !== 0xff || marker === 0xda || marker === 0xd9) break;
    if (marker !== 0xe0 || JFIF.some((byte, index) => file[at + 4 + index] !== byte)) continue;
    // slice() copies, so the caller's file stays unchanged. The density starts 11 bytes in: marker
    // 2, length 2, name 5, version 2.
    const head = file.slice(0, at + 16);
    head.set(dots, at + 11);
    return [head, file.subarray(at + 16)];
  }
  // Without a JFIF segment one is put right after the two bytes that open the file; its length is
  // 2 + 5 + 2 + 5 + 2 = 16.
  const header = Uint8Array.of(0xff, 0xe0, 0, 16, ...JFIF, 1, 2, ...dots, 0, 0);
  return [file.subarray(0, 2), header, file.subarray(2)];
}
