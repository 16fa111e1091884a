import type { CustomerDisplayContent, OrderNotification } from '../../../src/bridge/records';
import { draw, html, raw } from '../../../src/shared/html';
import type { SavedReport } from '../channel/actions/app';
import { shownAlerts } from '../channel/actions/order-alerts';
import type { RegisterWork } from '../channel/actions/work-queue';

export function openPanel(name: string): void {
  for (const panel of document.querySelectorAll<HTMLElement>('.panel')) panel.hidden = panel.id !== name;
  for (const tab of document.querySelectorAll<HTMLElement>('[data-panel]'))
    tab.classList.toggle('active', tab.dataset.panel === name);
}

export function drawDrawer([last]: number[]): void {
  document.querySelector('#drawer')!.textContent = last ? `Opened at ${clock(last)}` : 'Closed';
}

/** The page that the app opened there; it hears of new content by itself. */
export function drawSecondScreen(content: CustomerDisplayContent | null): void {
  const host = document.querySelector('#second-screen')!;
  const shown = host.querySelector('iframe')?.getAttribute('src');
  if (content && shown === content.path) return;
  const page = () => html`<iframe title="Customer screen" src="${content!.path}" width="1024" height="640"></iframe>`;
  draw(host, content ? page() : html`<p class="quiet">Off</p>`);
}

export function drawReports(reports: SavedReport[]): void {
  const host = document.querySelector<HTMLElement>('#reports')!;
  host.hidden = !reports.length;
  const links = reports.map(
    ({ filename, mimeType, base64 }) =>
      html`<a href="data:${mimeType};base64,${base64}" download="${filename}">${filename}</a>`,
  );
  draw(host, html`<h2>Saved files</h2>${raw(links)}`);
}

export function drawAlerts(alerts: Partial<OrderNotification>[]): void {
  const host = document.querySelector('#alerts')!;
  const cards = alerts.map(
    ({ title, body }) =>
      html`<button type="button" class="card"><strong>${title}</strong><span class="quiet">${body}</span></button>`,
  );
  draw(host, html`${raw(cards)}`);
  host.querySelectorAll('button').forEach((card, index) => {
    card.addEventListener('click', () => shownAlerts.change(shown => shown.filter((_alert, place) => place !== index)));
  });
}

export function drawSavedWork({ orders, mutations }: RegisterWork): void {
  const refused = [...orders, ...mutations].filter(entry => entry.refused !== undefined).length;
  const waits = `${orders.length} orders, ${mutations.length} changes`;
  document.querySelector('#saved-work')!.textContent = refused ? `${waits}, ${refused} refused` : waits;
}

export function clock(time: number): string {
  return new Date(time).toLocaleTimeString('en-GB');
}
