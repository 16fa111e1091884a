/*
 * Reads traffic figures for the chosen range and draws them as figures, a timeline, bar lists,
 * ranks and a table. `loadAnalytics` takes the range from the page, keeps the reply in the shared
 * state and hands it to `renderAnalytics`, which gives each part of the page its markup.
 * Overlapping reads are told apart by a counter, so only the latest may draw or report a failure.
 * The markup functions depend on their arguments alone.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { AnalyticsReply } from '../../shared/requests/service/consoles/traffic';
import { day, decimal, number, shortTime, time } from '../shell/format';
import { $, drawChanged, renderDataTable } from '../shell/markup';
import { api } from '../shell/request';
import { state } from '../shell/state';
import { toastFailure } from '../shell/toast';
import { figures } from './figures';

const MOST_LABELS = 8;
const DAY_MS = 86_400_000;

/**
 * Number of the newest read, shared by every call in this module.
 */
let latestRead = 0;

export async function loadAnalytics(): Promise<void> {
  const read = ++latestRead;
  try {
    const range = encodeURIComponent($<HTMLSelectElement>('#analytics-range')!.value);
    const reply = await api<DataOf<'GET /api/zorim/analytics'>>(`/api/zorim/analytics?range=${range}`);
    // Another range has been chosen meanwhile.
    if (read !== latestRead) return;
    state.analytics = reply;
    renderAnalytics(reply);
  } catch (error) {
    // The failure of a range no longer chosen concerns nobody; that of the newest leaves the drawn
    // figures as they were.
    if (read === latestRead) toastFailure(error);
  }
}

function renderAnalytics(reply: AnalyticsReply): void {
  drawChanged('analytics-figures', overviewFigures(reply.overview));
  drawChanged('analytics-timeline', timeline(reply.timeline));
  // Empty parts of the place are left out, so no stray commas appear. With all three empty the
  // text is empty too, and `barChart` names the row Unknown.
  const regions = reply.regions.map(({ city_name, region_name, region_code, requests }) => {
    return { region: [city_name, region_name, region_code].filter(Boolean).join(', '), requests };
  });
  drawChanged('analytics-regions', barChart(regions, 'region', 'requests'));
  drawChanged('analytics-devices', barChart(reply.devices, 'device', 'requests'));
  drawChanged('analytics-statuses', barChart(reply.statuses, 'status_group', 'requests'));
  drawChanged('analytics-landing', landingPages(reply.landing_pages));
  // The raw milliseconds are taken out and put back as text with their unit, under the names used
  // as columns below.
  const endpoints = reply.endpoints.map(({ average_ms, slowest_ms, ...endpoint }) => {
    return { ...endpoint, average: `${decimal(average_ms)} ms`, slowest: `${decimal(slowest_ms)} ms` };
  });
  const columns = ['method', 'path', 'requests', 'failures', 'average', 'slowest'];
  drawChanged('analytics-endpoints', renderDataTable(columns, endpoints));
}

export function overviewFigures(overview: AnalyticsReply['overview']): Markup {
  // No requests count as a rate of 0 instead of dividing by zero; 3 failures in 60 requests give
  // 5.
  const rate = overview.requests ? (overview.failures / overview.requests) * 100 : 0;
  return figures({
    'All requests': number(overview.requests),
    'Public landing requests': number(overview.landing_views),
    'Unique IPs': number(overview.unique_ips),
    'Failure rate': `${decimal(rate)}%`,
    'API requests': number(overview.api_requests),
    'Unique users': number(overview.unique_users),
    'Average latency': `${decimal(overview.average_ms)} ms`,
    'Slowest request': `${decimal(overview.slowest_ms)} ms`,
  });
}

/** All three bars of a column share one scale. */
export function timeline(buckets: AnalyticsReply['timeline']): Markup {
  if (!buckets.length) return html`<div class="empty">No traffic in this range.</div>`;
  // Taken from the requests alone, with 1 as the least so that quiet ranges don't divide by zero.
  // Failures and landing views are drawn against it too: with 200 requests at most, 20 failures
  // reach 10%.
  const most = Math.max(1, ...buckets.map(({ requests }) => requests));
  // Labels every so many columns: 24 buckets give a step of 3 and eight labels, 30 a step of 4 and
  // again eight.
  const step = Math.max(1, Math.ceil(buckets.length / MOST_LABELS));
  // Buckets must come in order of time, as the first and last give the span. Exactly one day still
  // gets clock times; only a longer span gets days.
  const label = buckets.at(-1)!.bucket_time - buckets[0]!.bucket_time > DAY_MS ? day : shortTime;
  // A value of zero keeps a bar of 1%, so every column shows its three bars.
  const bar = (value: number, tone: string) =>
    html`<i class="${tone}" style="height:${Math.max(1, (value / most) * 100)}%"></i>`;
  const columns = buckets.map(({ bucket_time, requests, failures, landing_views }, index) => {
    const told = `${time(bucket_time)} · ${requests} requests · ${failures} failures`;
    return html`<li title="${told}"><div>${raw([
      bar(requests, 'requests'),
      bar(failures, 'failures'),
      bar(landing_views, 'landing'),
    ])}</div><small>${index % step === 0 && label(bucket_time)}</small></li>`;
  });
  return html`<ol class="timeline">${raw(columns)}</ol>`;
}

/** Rows as bars, in the order given. */
export function barChart<Row extends object>(rows: Row[], label: keyof Row, value: keyof Row): Markup {
  if (!rows.length) return html`<div class="empty">No data in this range.</div>`;
  // Missing values and text that isn't a number count as 0, so one bad row can't spoil the scale
  // for the others.
  const amount = (row: Row) => Number(row[value]) || 0;
  const most = Math.max(1, ...rows.map(amount));
  const bars = rows.map(row => {
    // An empty label gets the name Unknown, and so would the number 0.
    const name = String(row[label] || 'Unknown');
    return html`<li><span title="${name}">${name}</span><i><i style="width:${(amount(row) / most) * 100}%"></i></i><b>${number(amount(row))}</b></li>`;
  });
  return html`<ol class="bar-list">${raw(bars)}</ol>`;
}

function landingPages(pages: AnalyticsReply['landing_pages']): Markup {
  if (!pages.length) return html`<div class="empty">No landing-page views in this range.</div>`;
  // The rank is the place in the reply; nothing is sorted here.
  const rows = pages.map(
    ({ path, views }, index) =>
      html`<li><span>${index + 1}</span><code title="${path}">${path}</code><b>${number(views)} views</b></li>`,
  );
  return html`<ol class="ranks">${raw(rows)}</ol>`;
}
