/*
 * Draws a health reply as five parts of the page: status strip, event loop, database, memory and
 * runtime events. `drawHealthCards` is the way in and gives each part the whole reply, from which
 * its function takes what it needs. The functions only make markup, apart from that entry; the
 * score and the event loop verdict come from the scoring module, so the limits behind them aren't
 * repeated here.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { HealthReply } from '../../shared/requests/service/consoles/health';
import { bytes, decimal, duration, number, percent, shortTime, time } from '../shell/format';
import { detail, drawChanged } from '../shell/markup';
import { eventLoopVerdict, healthScore } from './health-score';

export function drawHealthCards(health: HealthReply): void {
  drawChanged('health-status', statusStrip(health));
  drawChanged('health-event-loop', eventLoopCard(health));
  drawChanged('health-database', databaseCard(health));
  drawChanged('health-memory', memoryCard(health));
  drawChanged('health-events', eventRows(health));
}

function statusStrip(health: HealthReply): Markup {
  // The headline follows the state sent by the server, while the percentage is worked out here by
  // `healthScore`. The two have separate grounds and can differ. The state is also a class name,
  // so its words are tied to the styles.
  const { state, environment, server, recent_5m: recent } = health;
  const runtime = `${server.node_version} · ${server.platform}/${server.architecture}`;
  return html`<div class="hero-status ${state}"><div>
      <h1>${state === 'healthy' ? 'All systems healthy' : 'Attention required'}</h1>
      <p>${environment} · ${server.hostname}</p>
    </div><strong>${healthScore(health)}%</strong></div>
    ${raw(metric('Requests · 5 min', number(recent.requests), `${decimal(recent.average_ms)} ms average`))}
    ${raw(metric('Failures · 5 min', number(recent.failures), `${decimal(recent.slowest_ms)} ms slowest`))}
    ${raw(metric('Uptime', duration(server.uptime_seconds), runtime))}
    <div class="metric"><small>Updated ${time(health.generated_time)}</small><small>PID ${server.pid}</small></div>`;
}

function metric(label: string, figure: string, more: string): Markup {
  return html`<div class="metric"><span>${label}</span><strong>${figure}</strong><small>${more}</small></div>`;
}

function eventLoopCard({ event_loop: loop }: HealthReply): Markup {
  // The order matters twice: it is the order of the bars, and the `slice` below picks the three
  // percentiles by position.
  const columns: [label: string, value: number][] = [
    ['Mean', loop.mean_ms],
    ['P50', loop.p50_ms],
    ['P95', loop.p95_ms],
    ['P99', loop.p99_ms],
    ['Max', loop.max_ms],
  ];
  // At least 1 ms, so a loop without delay doesn't divide by zero. When all values are below 1 ms
  // the bars stay short: 0.5 ms gives 39%.
  const most = Math.max(1, ...columns.map(([, value]) => value));
  const bars = columns.map(([label, value]) => {
    // The longest bar takes 78% of the height and none falls under 3%. With a greatest value of
    // 200 ms, 100 ms gives 39%, and 4 ms would give 1.56% and is raised to 3%.
    const height = Math.max(3, (value / most) * 78);
    return html`<li><b>${decimal(value)} ms</b><i style="height:${height}%"></i><span>${label}</span></li>`;
  });
  // The verdict rests on P99 alone, so a single long delay shown under Max doesn't change it by
  // itself. In small letters it serves as the class of the lead.
  const verdict = eventLoopVerdict(loop.p99_ms);
  return html`<div class="card-head"><h2>Event loop</h2></div>
    <div class="lead ${verdict.toLowerCase()}"><strong>${verdict}</strong><dl class="pairs three">${raw(
      columns.slice(1, 4).map(([label, value]) => detail(label, `${decimal(value)} ms`)),
    )}</dl></div>
    <ol class="latency-chart" aria-label="Event-loop latency">${raw(bars)}</ol>`;
}

function databaseCard({ database: db }: HealthReply): Markup {
  // While the quick check is pending, a database that answers is called available, not yet
  // healthy. The word is used only when `ok` holds; otherwise the badge says FAILED.
  const word = db.quick_check === 'pending' ? 'AVAILABLE' : 'HEALTHY';
  // The status is added only when there is one. If the check itself is empty as well, the row
  // below reads failed.
  const check = db.quick_check_status ? `${db.quick_check} · ${db.quick_check_status}` : db.quick_check;
  return html`<div class="card-head"><h2>Database</h2>
      <span class="badge ${db.ok ? 'good' : 'bad'}">${db.ok ? word : 'FAILED'}</span></div>
    <div class="lead"><strong>${decimal(db.response_ms)} ms</strong><code>${db.path || db.error || 'Unavailable'}</code></div>
    <dl class="pairs">${raw([
      detail('Quick check', check || 'failed'),
      detail('SQLite', db.sqlite_version || '—'),
      detail('Journal', db.journal_mode || '—'),
      detail('DB size', bytes(db.size_bytes)),
      detail('WAL size', bytes(db.wal_size_bytes)),
      detail('Pages', number(db.page_count)),
    ])}</dl>`;
}

function memoryCard({ memory, server }: HealthReply): Markup {
  // The reply tells free memory, not used: 16 GB in all with 6 GB free gives 10 GB used.
  const used = memory.system_total - memory.system_free;
  const share = (part: number, whole: number) => `${bytes(part)} / ${bytes(whole)}`;
  return html`<div class="card-head"><h2>Memory and processor</h2></div>
    ${raw(gauge('Heap', share(memory.heap_used, memory.heap_limit), percent(memory.heap_used, memory.heap_limit)))}
    ${raw(gauge('System memory', share(used, memory.system_total), percent(used, memory.system_total)))}
    ${raw(gauge('CPU', `${decimal(server.cpu_percent)}%`, Math.min(100, server.cpu_percent)))}
    <dl class="pairs three">${raw([
      detail('RSS', bytes(memory.rss)),
      detail('External', bytes(memory.external)),
      detail('CPU cores', number(server.cpu_count)),
      detail('Load 1m', decimal(server.load_average[0])),
      detail('Active handles', server.active_handles ?? '—'),
      detail('Active requests', server.active_requests),
    ])}</dl>`;
}

/**
 * `share` is a percentage from 0 to 100, to fit the maximum of the bar. The CPU gauge caps its
 * share for this reason, while its text still tells the full figure, such as 140%.
 */
function gauge(label: string, text: string, share: number): Markup {
  return html`<div class="gauge"><span>${label}</span><b>${text}</b><progress max="100" value="${share}" aria-label="${label}"></progress></div>`;
}

function eventRows({ runtime_events: events }: HealthReply): Markup {
  if (!events.length) return html`<li class="empty">No runtime events yet.</li>`;
  const rows = events.map(({ level, message, details, time: at }) => {
    // Only null and undefined fall back to the level. Details such as 0, false or an empty text
    // are still shown, written as JSON.
    const more = details === undefined || details === null ? level : JSON.stringify(details);
    return html`<li class="${level}"><b>${message}</b><code>${more}</code><time>${shortTime(at)}</time></li>`;
  });
  return html`${raw(rows)}`;
}
