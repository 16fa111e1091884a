import type { PrintJob } from '../../src/bridge/bridge-records';
import { escPosRasterBands } from '../../src/print/paper/raster';
import { fromBase64 } from '../../src/shared/base64';

const DOTS_PER_MM = 8;

/** What a printer is sent for one copy of a job: its content, then blank paper, the cut and the buzzer as asked. */
export function commandsFor(job: PrintJob): Uint8Array {
  const { cut = false, soundAfterPrint = false, footerMarginMm = 0 } = job;
  return joined([
    contentOf(job),
    ...feed(Math.round(footerMarginMm * DOTS_PER_MM)),
    ...(cut ? [[0x1d, 0x56, 0x00]] : []),
    ...(soundAfterPrint ? [[0x1b, 0x42, 3, 2]] : []),
  ]);
}

function contentOf({ text, width = 0, height = 0, rasterBase64, dataBase64 }: PrintJob): ArrayLike<number> {
  if (text !== undefined) return new TextEncoder().encode(text);
  if (dataBase64 !== undefined) return fromBase64(dataBase64);
  return escPosRasterBands({ width, height, bytes: fromBase64(rasterBase64 ?? '') });
}

/** At most 255 rows at a time. */
function feed(rows: number): number[][] {
  const steps: number[][] = [];
  for (let left = rows; left > 0; left -= 255) steps.push([0x1b, 0x4a, Math.min(255, left)]);
  return steps;
}

function joined(parts: ArrayLike<number>[]): Uint8Array {
  const all = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}
