import type { CustomerDisplayContent } from '../../../src/bridge/records';
import { draw, html, type Markup } from '../../../src/shared/html';

export function drawDrawer([last]: number[]): void {
  document.querySelector('#drawer')!.textContent = last ? `Opened at ${clock(last)}` : 'Closed';
}

export function drawSecondScreen(content: CustomerDisplayContent | null): void {
  draw(document.querySelector('#second-screen')!, secondScreen(content));
}

function secondScreen(content: CustomerDisplayContent | null): Markup {
  if (!content?.data) return html`<p class="quiet">Off</p>`;
  const { stage, store_name: store, lines, due } = content.data;
  if (stage !== 'checkout' && stage !== 'partial') return html`<h3>${store}</h3>`;
  return html`<p class="quiet">To pay</p><strong>Rp${due.toLocaleString('id-ID')}</strong>
    <p class="quiet">${lines.length === 1 ? '1 line' : `${lines.length} lines`} · ${store}</p>`;
}

export function clock(time: number): string {
  return new Date(time).toLocaleTimeString('en-GB');
}
