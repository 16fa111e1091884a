/*
 * Draws the tray's panels from the values handed to it and switches between them. The functions
 * keep no state of their own: each call redraws its part of the page from the whole value.
 * Pressing an alert goes back through the shownAlerts record, while opening the customer screen
 * changes only the page.
 */
import type { CustomerDisplayContent, OrderNotification } from '../../../src/bridge/bridge-records';
import { idr } from '../../../src/shared/money/rupiah';
import { draw, html, type Markup, raw } from '../../../src/shared/page/html';
import type { SavedReport } from '../channel/actions/app';
import { shownAlerts } from '../channel/actions/order-alerts';
import type { QueueCounts } from '../channel/actions/work-queue';

/**
 * A panel is matched by its id and a tab by its data-panel, so the two must carry the same name.
 */
export function openPanel(name: string): void {
  for (const panel of document.querySelectorAll<HTMLElement>('.panel')) panel.hidden = panel.id !== name;
  for (const tab of document.querySelectorAll<HTMLElement>('[data-panel]'))
    tab.classList.toggle('active', tab.dataset.panel === name);
}

/**
 * Looks at the first entry only; an empty list gives undefined and reads as closed.
 */
export function drawDrawer([last]: number[]): void {
  document.querySelector('#drawer')!.textContent = last ? `Opened at ${clock(last)}` : 'Closed';
}

/** A summary, as the page itself would slow the register down; a press opens it. */
export function drawSecondScreen(content: CustomerDisplayContent | null): void {
  const host = document.querySelector('#second-screen')!;
  const opened = host.querySelector('iframe')?.getAttribute('src');
  // An open frame that already shows this path stays, as drawing again would reload it. A summary
  // has no frame, so it is redrawn with each change, and null content removes the frame.
  if (content && content.path === opened) return;
  draw(host, content ? secondScreen(content) : html`<p class="quiet">Off</p>`);
  // There is no button when the screen is off, hence the optional call.
  host.querySelector('button')?.addEventListener('click', () => {
    draw(host, html`<iframe title="Customer screen" src="${content!.path}" width="1024" height="640"></iframe>`);
  });
}

function secondScreen({ data }: CustomerDisplayContent): Markup {
  // Every stage but idle shows the amount due; idle shows the store's name.
  const paying = data.stage !== 'idle';
  return html`<button type="button" title="Show the page">
    ${raw(paying ? html`<span class="quiet">To pay</span><strong>${idr(data.due)}</strong>` : html`<strong>${data.store_name}</strong>`)}
    <span class="quiet">Show the page</span>
  </button>`;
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
    // Cards are told apart by place, so pressing the second of three keeps places 0 and 2. The
    // places hold because a redraw makes new cards with new listeners.
    card.addEventListener('click', () => shownAlerts.change(shown => shown.filter((_alert, place) => place !== index)));
  });
}

export function drawSavedWork(counts: QueueCounts | null): void {
  // The defaults turn null counts into zeros, so the line reads "0 orders, 0 changes".
  const { pendingOrders = 0, pendingMutations = 0, failedOrders = 0, failedMutations = 0 } = counts ?? {};
  const refused = failedOrders + failedMutations;
  const waiting = `${pendingOrders} orders, ${pendingMutations} changes`;
  // With 3 orders and 1 change pending and 2 failed orders, this reads "3 orders, 1 changes, 2
  // refused".
  document.querySelector('#saved-work')!.textContent = refused ? `${waiting}, ${refused} refused` : waiting;
}

export function clock(time: number): string {
  // The en-GB format gives 24-hour time with seconds, such as 14:05:09, in the browser's time
  // zone.
  return new Date(time).toLocaleTimeString('en-GB');
}
