/*
 * Makes the static frame of the traffic analytics view, once at load: a range menu, then empty
 * elements whose ids a script fills with figures, a timeline and tables.
 */
import { html, type Markup, raw } from '../../../src/shared/page/html';

/**
 * Option values and labels, in menu order. None of the keys is a plain number, which JavaScript
 * would move to the front.
 */
const RANGES = { '1h': 'Last hour', '24h': 'Last 24 hours', '7d': 'Last 7 days', '30d': 'Last 30 days' };

/**
 * The menu starts at 24h. card can be called here, above its declaration, because function
 * declarations are hoisted.
 */
export const analytics = html`
  <header class="view-head"><h1>Traffic analytics</h1>
    <label class="field"><span class="unseen">Range</span><select id="analytics-range">${raw(
      Object.entries(RANGES).map(
        ([value, label]) => html`<option value="${value}"${raw(value === '24h' && html` selected`)}>${label}</option>`,
      ),
    )}</select></label></header>
  <div id="analytics-figures" class="card figure-row"></div>
  <section class="card whole-row"><div class="card-head"><h2>Traffic timeline</h2>
    <p class="legend"><span>Requests</span><span class="failures">Failures</span><span class="landing">Landing views</span></p></div>
    <div id="analytics-timeline"></div></section>
  ${raw([
    card('analytics-regions', 'Regions'),
    card('analytics-devices', 'Devices'),
    card('analytics-statuses', 'Status groups'),
    card('analytics-landing', 'Landing pages'),
  ])}
  <section class="card whole-row"><div class="card-head"><h2>Endpoints</h2></div><div id="analytics-endpoints" class="scroll"></div></section>`;

/**
 * The id goes on the inner div, so filling it leaves the heading in place.
 */
function card(id: string, title: string): Markup {
  return html`<section class="card"><div class="card-head"><h2>${title}</h2></div><div id="${id}"></div></section>`;
}
