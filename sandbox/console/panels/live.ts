/*
 * Makes the static frame of the live access view, with empty figures, tables and a recent list for
 * a script to fill.
 */
import { html, type Markup, raw } from '../../../src/shared/page/html';

/**
 * Element ids and their headings, in the order shown. A script finds each table by its id, so only
 * the heading can be changed alone.
 */
const TABLES = {
  'live-active': 'Requests in flight',
  'live-ips': 'Addresses · 15 min',
  'live-users': 'Users · 15 min',
  'live-sessions': 'Register sessions',
};

export const live = html`
  <header class="view-head"><h1>Live access</h1><span class="quiet">Read anew every 3 seconds</span></header>
  <div id="live-figures" class="card figure-row"></div>
  <div class="live-tables">${raw(Object.entries(TABLES).map(table))}</div>
  <section class="card live-recent"><div class="card-head"><h2>Recent access</h2></div><ol id="live-recent" class="scroll"></ol></section>`;

function table([id, title]: [string, string]): Markup {
  return html`<section class="card"><div class="card-head"><h2>${title}</h2></div><div id="${id}" class="scroll"></div></section>`;
}
