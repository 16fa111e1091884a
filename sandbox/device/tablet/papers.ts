import { fromBase64 } from '../../../src/shared/base64';
import { draw, html, type Markup, raw } from '../../../src/shared/html';
import { type PrintedPiece, printedPieces } from '../../printers/printed-paper';
import type { PrintedJob } from '../channel/actions/printing';
import { clock } from './tray';

/** Shows what came out of the printers, the newest first. */
export function drawPapers(jobs: PrintedJob[]): void {
  const host = document.querySelector('#papers')!;
  const papers = jobs.map(job => ({ job, pieces: readPieces(job) }));
  draw(host, html`${raw(papers.length ? papers.map(paper) : html`<p class="quiet">Nothing printed yet</p>`)}`);
  const pictures = papers.flatMap(({ pieces }) => pieces ?? []).filter(({ width }) => width);
  host.querySelectorAll('canvas').forEach((canvas, index) => void drawPiece(canvas, pictures[index]!));
}

/** Nothing when the printer could make no sense of what it got. */
function readPieces({ commandsBase64 }: PrintedJob): PrintedPiece[] | undefined {
  try {
    return printedPieces(fromBase64(commandsBase64));
  } catch {
    return undefined;
  }
}

function paper({ job, pieces }: { job: PrintedJob; pieces: PrintedPiece[] | undefined }): Markup {
  const { printer, copies, time } = job;
  return html`<article class="paper">
    <header><span>${printer}${copies > 1 && ` · ${copies} copies`}</span><time>${clock(time)}</time></header>
    ${raw(pieces ? pieces.map(piece) : html`<pre>�□¤�¥□□¤ý�¤</pre>`)}
  </article>`;
}

function piece({ width, height, text, cut }: PrintedPiece): Markup {
  const content = width ? html`<canvas width="${width}" height="${height}"></canvas>` : html`<pre>${text}</pre>`;
  return html`<div class="piece${cut && ' cut'}">${raw(content)}</div>`;
}

function drawPiece(canvas: HTMLCanvasElement, { width, height, bytes }: PrintedPiece): void {
  const context = canvas.getContext('2d')!;
  const picture = context.createImageData(width, height);
  const dots = new Uint32Array(picture.data.buffer);
  for (let dot = 0; dot < dots.length; dot++)
    dots[dot] = bytes[dot >> 3]! & (0x80 >> (dot & 7)) ? 0xff000000 : 0xffffffff;
  context.putImageData(picture, 0, 0);
}
