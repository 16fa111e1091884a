/*
 * Turns landing page figures into markup and holds no state. `panelMarkup` draws the frame once,
 * with empty places marked by data attributes; the cards, chart and breakdown functions then make
 * what is drawn into those places after a read. The names in the tables above the functions tie
 * both halves together, since they are fields of the reply as well.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { LandingReply, Views } from '../../shared/requests/service/consoles/landing';
import { jakartaTime } from '../../shared/time/jakarta-time';

/**
 * Pixels: the column with the most views gets this height, and the others are measured against it.
 */
const TALLEST = 130;
const LEAST = 3;
const MOST_LABELS = 7;

const CARDS = [
  ['page_views', 'Page views', 'Successful page requests, including reloads'],
  ['unique_ips', 'Visitor estimate', 'Distinct IPs, not an exact person count'],
  ['active_ips', 'Active IPs · 15 min', 'Recent landing-page visitors only'],
  ['failed_requests', 'Page errors', 'Failed landing-page requests'],
] as const;

/**
 * Each first entry is a field of the reply and also the value of `data-breakdown` by which the
 * panel finds the list, so it must match both.
 */
export const BREAKDOWNS = [
  ['pages', 'Language pages'],
  ['sources', 'Referrer hosts'],
  ['devices', 'Devices'],
  ['countries', 'Reported country'],
] as const;

export const count = (value: number | undefined) => (value ?? 0).toLocaleString('en-GB');

/**
 * The compact form has neither selects nor chart and breakdowns, so code that works on the panel
 * must expect them to be missing. The cards start from an empty summary and show zeros until the
 * first reply.
 */
export function panelMarkup(compact: boolean): Markup {
  const title = 'Landing page stats';
  return html`<header class="landing-head"><div><span class="eyebrow">KUVO POS WEBSITE</span>
      ${raw(compact ? html`<h2>${title}</h2>` : html`<h1>${title}</h1>`)}</div>
      ${raw(compact ? html`<button class="button" type="button" data-open>View full stats →</button>` : CONTROLS)}</header>
    <p class="quiet">Only Kuvo POS pages: English, Bahasa Indonesia and 中文. Merchant pages and QR menus are separate.</p>
    <p class="quiet" data-status role="status"></p>
    <div class="landing-cards" data-cards>${raw(cardsMarkup({}))}</div>
    ${raw(!compact && DETAILS)}
    <p class="quiet">Visitor estimates count distinct IP addresses, not people. Shared Wi-Fi, VPNs and privacy tools affect the count. Known bots and automation are excluded; unknown bots may remain. Based on retained server request logs, not a full historical analytics archive.</p>`;
}

export function cardsMarkup(summary: LandingReply['summary']): Markup {
  const cards = CARDS.map(
    ([field, label, hint]) =>
      html`<div><span>${label}</span><strong>${count(summary[field])}</strong><small>${hint}</small></div>`,
  );
  return html`${raw(cards)}`;
}

export function chartMarkup(points: LandingReply['timeline'], period: string): Markup {
  // At least 1, so that an empty period doesn't divide by zero.
  const most = Math.max(1, ...points.map(({ views }) => views));
  // Rounded up to keep within the limit: 24 points give a step of 4 and six labels, 8 points a
  // step of 2 and four labels.
  const step = Math.max(1, Math.ceil(points.length / MOST_LABELS));
  const columns = points.map(({ time, views }, index) => {
    const { day, clock } = jakartaTime(time);
    // Over several days a clock time would repeat without telling the day, so the longer periods
    // show the day instead.
    const when = period === '7d' || period === '30d' ? day : clock.slice(0, 5);
    // Few views beside many would round to nothing: 1 of 1000 gives 0 and is raised to 3 pixels.
    // No views at all keep 1 pixel, so the two can be told apart.
    const height = views ? Math.max(LEAST, Math.round((views / most) * TALLEST)) : 1;
    return html`<li title="${when} · ${count(views)} views"><b>${views ? count(views) : ''}</b>
      <i style="height:${height}px"></i><small>${index % step === 0 && when}</small></li>`;
  });
  return html`${raw(columns)}`;
}

export function breakdownMarkup(rows: Views[]): Markup {
  if (!rows.length) return html`<li class="quiet">No page views in this period.</li>`;
  // Bars are measured against the longest row, not the total: views of 40 and 10 give widths of
  // 100% and 25%.
  const most = Math.max(1, ...rows.map(({ views }) => views));
  const bars = rows.map(
    ({ label, views }) =>
      html`<li><span title="${label}">${label}</span><b>${count(views)}</b><i><i style="width:${(views / most) * 100}%"></i></i></li>`,
  );
  return html`${raw(bars)}`;
}

function choice(label: string, name: string, options: Markup[]): Markup {
  return html`<label class="field"><span>${label}</span><select name="${name}">${raw(options)}</select></label>`;
}

const PERIOD_OPTIONS = [
  html`<option value="1h">Last hour</option>`,
  html`<option value="24h" selected>Last 24 hours</option>`,
  html`<option value="7d">Last 7 days</option>`,
  html`<option value="30d">Last 30 days</option>`,
];
/**
 * None is marked as selected, so the browser starts with the first, which includes local visits.
 * The values are sent as `include_local`.
 */
const AUDIENCE_OPTIONS = [
  html`<option value="1">Include local / test visits</option>`,
  html`<option value="0">Public traffic only</option>`,
];

/**
 * Made once when the module loads, so the option lists it uses must stand above it.
 */
const CONTROLS = html`<div class="landing-controls">${raw(choice('Period', 'period', PERIOD_OPTIONS))}${raw(
  choice('Traffic', 'audience', AUDIENCE_OPTIONS),
)}<button class="button" type="button" data-refresh>Refresh</button></div>`;

const DETAILS = html`<section class="card"><h2>Page views over time</h2>
    <p class="quiet">Jakarta time (WIB). Empty intervals are shown as zero.</p><ol class="landing-chart" data-chart></ol></section>
  <div class="landing-breakdowns">${raw(
    BREAKDOWNS.map(
      ([field, title]) =>
        html`<section class="card"><h2>${title}</h2><ol class="bar-list" data-breakdown="${field}"></ol></section>`,
    ),
  )}</div>`;
