import type { PrinterTarget } from '../../../src/bridge/bridge-records';
import { draw, html, type Markup, raw } from '../../../src/shared/html';
import type { PrintedPaper } from '../channel/actions/printing';
import { clock } from './tray';

/** Shows what came out of the printers, the newest first. */
export function drawPapers(papers: PrintedPaper[]): void {
  const host = document.querySelector('#papers')!;
  draw(host, html`${raw(papers.length ? papers.map(paper) : html`<p class="quiet">Nothing printed yet</p>`)}`);
  const pictures = papers.filter(({ rasterBase64 }) => rasterBase64);
  host.querySelectorAll('canvas').forEach((canvas, index) => void drawRaster(canvas, pictures[index]!));
}

function paper({ device, time, copies = 1, text, width, height, rasterBase64, dataBase64 }: PrintedPaper): Markup {
  const content = rasterBase64
    ? html`<canvas width="${width}" height="${height}"></canvas>`
    : html`<pre>${text ?? `${atob(dataBase64 ?? '').length} bytes of printer commands`}</pre>`;
  return html`<article class="paper">
    <header><span>${printerName(device)}${copies > 1 && ` · ${copies} copies`}</span><time>${clock(time)}</time></header>
    ${raw(content)}
  </article>`;
}

function printerName(device: PrinterTarget): string {
  if (device.transport === 'tcp') return device.host;
  if (device.transport === 'bluetooth') return `Bluetooth ${device.address}`;
  return device.transport === 'usb' ? 'USB printer' : 'Built-in printer';
}

/** One bit a dot, each row in whole bytes, the leftmost dot in the highest bit. */
function drawRaster(canvas: HTMLCanvasElement, { rasterBase64 = '' }: PrintedPaper): void {
  const bytes = atob(rasterBase64);
  const rowBytes = Math.ceil(canvas.width / 8);
  const context = canvas.getContext('2d')!;
  for (let y = 0; y < canvas.height; y++)
    for (let x = 0; x < canvas.width; x++)
      if (bytes.charCodeAt(y * rowBytes + (x >> 3)) & (0x80 >> (x & 7))) context.fillRect(x, y, 1, 1);
}
