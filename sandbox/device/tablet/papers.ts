import { fromBase64, toBase64 } from '../../../src/shared/base64';
import { draw, html, type Markup, nodesOf, raw } from '../../../src/shared/page/html';
import type { PrintedJob } from '../../printers/lan-printers';
import { type PrintedPiece, printedPieces } from '../../printers/printed-paper';
import { clock } from './tray';

/** The papers in the tray by their jobs, so that each is read once. */
let shown = new Map<string, Node>();

/** Shows what came out of the printers, the newest first. */
export function drawPapers(jobs: PrintedJob[]): void {
  const host = document.querySelector('#papers')!;
  const before = shown;
  shown = new Map();
  for (const job of jobs) {
    const key = `${job.time} ${job.printer}`;
    shown.set(key, before.get(key) ?? nodesOf(paper(job)).firstChild!);
  }
  if (jobs.length) host.replaceChildren(...shown.values());
  else draw(host, html`<p class="quiet">Nothing printed yet</p>`);
}

/** Nothing when the printer could make no sense of what it got. */
function readPieces({ commandsBase64 }: PrintedJob): PrintedPiece[] | undefined {
  try {
    return printedPieces(fromBase64(commandsBase64));
  } catch {
    return undefined;
  }
}

function paper(job: PrintedJob): Markup {
  const { printer, copies, time } = job;
  const pieces = readPieces(job);
  return html`<article class="paper">
    <header><span>${printer}${copies > 1 && ` · ${copies} copies`}</span><time>${clock(time)}</time></header>
    ${raw(pieces ? pieces.map(piece) : html`<pre>�□¤�¥□□¤ý�¤</pre>`)}
  </article>`;
}

/** No canvas: the browser would copy each one again for every frame, on the thread that the register runs on. */
function piece(printed: PrintedPiece): Markup {
  const { width, height, text, cut } = printed;
  const content = width
    ? html`<img src="data:image/bmp;base64,${toBase64(bitmapFile(printed))}" width="${width}" height="${height}" alt="">`
    : html`<pre>${text}</pre>`;
  return html`<div class="piece${cut && ' cut'}">${raw(content)}</div>`;
}

/** The dots as a BMP file, which holds them as a printer does, but for rows filled up to four bytes. */
function bitmapFile({ width, height, bytes }: PrintedPiece): Uint8Array {
  const [rowBytes, fileRowBytes] = [width / 8, Math.ceil(width / 32) * 4];
  const start = 62;
  const file = new Uint8Array(start + fileRowBytes * height);
  const oneBit = 0x10001;
  // A negative height puts the first row at the top.
  const head = [file.length, 0, start, 40, width, -height, oneBit, 0, 0, 0, 0, 2, 0];
  const whiteAndBlack = [0xffffff, 0];
  file.set(new TextEncoder().encode('BM'));
  const numbers = new DataView(file.buffer, 2);
  for (const [index, value] of [...head, ...whiteAndBlack].entries()) numbers.setInt32(index * 4, value, true);
  for (let row = 0; row < height; row++)
    file.set(bytes.subarray(row * rowBytes, (row + 1) * rowBytes), start + row * fileRowBytes);
  return file;
}
