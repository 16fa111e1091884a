/*
 * Builds the texts and markup of the outlet errors view from a reply, without making requests or
 * touching the page. `VIEW` is the fixed frame with its filters and empty places; `outcome`,
 * `limitNote` and `listMarkup` supply what changes with each reply. The list goes from sections by
 * outlet down to cards by error group, with failures of unknown outlet in a section of their own.
 * Pieces already made with `html` pass through `raw` when they are put into a larger one.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { ErrorGroup, ErrorsReply } from '../../shared/requests/service/consoles/outlet-errors';
import { jakartaTime } from '../../shared/time/jakarta-time';

export const CHOOSE_COMPANY = 'Choose a company to view its outlet errors.';

/**
 * The `data-` attributes and the select names are the handles by which this frame is filled and
 * read, so they must change together with the code that uses them. The outlet choice starts
 * disabled, as there are no outlets to offer before a company is chosen.
 */
export const VIEW = html`<header class="view-head"><div><span class="eyebrow">Zorim only</span><h1>Outlet errors</h1>
      <p class="quiet">Understand recorded errors, their effect and what to check next.</p></div>
    <button class="button" type="button" data-refresh>Refresh errors</button></header>
  <div class="view-head">
    <label class="field"><span>Company</span><select name="company"><option value="">Choose a company</option></select></label>
    <label class="field"><span>Outlet</span><select name="outlet" disabled><option value="">All outlets</option></select></label>
    <label class="field"><span>Time period</span><select name="range"><option value="1h">Last hour</option>
      <option value="24h" selected>Last 24 hours</option><option value="7d">Last 7 days</option></select></label>
  </div>
  <p class="quiet">A recorded failure may already be resolved. This view uses existing server logs and refreshes when you request it; it does not contact merchant devices.</p>
  <p data-status role="status" aria-live="polite">${CHOOSE_COMPANY}</p>
  <p class="quiet" data-coverage></p>
  <p class="note warn" data-limit hidden></p>
  <div data-list></div>`;

/**
 * The first option has an empty value and stands for no choice; its text is up to the caller.
 */
export function optionsMarkup(none: string, rows: { id: number; name: string }[]): Markup {
  return html`<option value="">${none}</option>${raw(rows.map(({ id, name }) => html`<option value="${id}">${name}</option>`))}`;
}

function moment(epoch: number): string {
  const { day, year, clock } = jakartaTime(epoch);
  return `${day} ${year}, ${clock} WIB`;
}

/**
 * Only 1 takes the singular: `1 recorded failure`, but `0 recorded failures`.
 */
const failures = (count: number, kind: string) => `${count} ${kind} ${count === 1 ? 'failure' : 'failures'}`;

export function outcome({ outlets, unassigned_failures, observed_time }: ErrorsReply): string {
  // Outlets with 2, 0 and 3 failures give `5 recorded failures`. Those without a known outlet are
  // not in this sum and get their own figure.
  const assigned = outlets.reduce((sum, { recorded_failures }) => sum + recorded_failures, 0);
  return [
    `${failures(assigned, 'recorded')} assigned to the selected outlets`,
    `${unassigned_failures} with outlet not known`,
    `Updated ${moment(observed_time)}`,
  ].join(' · ');
}

/**
 * Does not look at `limited` itself; whoever shows the note decides whether it applies.
 */
export function limitNote({ inspected_limit }: ErrorsReply): string {
  return `Only the newest ${inspected_limit} company failure records were inspected. Older failures may exist. Choose a shorter time period to narrow the results.`;
}

export function listMarkup({ outlets, unassigned, unassigned_failures, limited }: ErrorsReply): Markup {
  // When the inspection stopped at its limit, an empty outlet proves nothing about older records,
  // so the text speaks only of those inspected.
  const none = limited
    ? 'No failures assigned to this outlet among the inspected records.'
    : 'No recorded server failures assigned to this outlet in this period.';
  const sections = outlets.map(({ name, recorded_failures, errors }) => {
    const cards = errors.length ? errors.map(errorCard) : html`<p class="quiet">${none}</p>`;
    return section(name, failures(recorded_failures, 'recorded'), html`${raw(cards)}`);
  });
  // Comes after the outlets and appears only when there are groups to show. The heading counts
  // failures, not cards: one group may stand for many occurrences.
  if (unassigned.length) {
    const note = html`<p class="quiet">These records belong to this company, but the outlet cannot be identified reliably. They are shown even when you select one outlet; they are not counted against that outlet.</p>`;
    const count = failures(unassigned_failures, 'company');
    sections.push(section('Outlet not known', count, html`${raw(note)}${raw(unassigned.map(errorCard))}`));
  }
  return html`${raw(sections)}`;
}

function section(name: string, count: string, content: Markup): Markup {
  return html`<section class="card outlet-failures"><header><h2>${name}</h2><span>${count}</span></header>${raw(content)}</section>`;
}

/**
 * The title, meaning and next step stay in plain sight, while the technical facts sit in a second,
 * closed `details`.
 */
function errorCard({ technical, ...group }: ErrorGroup): Markup {
  const source = technical.file && `${technical.file}${technical.line ? `:${technical.line}` : ''}`;
  const facts: [string, string | number][] = [
    ['Error code', technical.code],
    ['Latest request', `${technical.method} ${technical.path}`],
    ['HTTP status', technical.status],
    ['Request ID', technical.request_id],
    ['Account on latest request', technical.account || 'Not recorded'],
    ['Latest recorded detail', technical.message || 'No detailed message was recorded.'],
    ['Source', source || 'Not recorded'],
  ];
  return html`<details><summary><strong>${group.title}</strong>
      <span>${failures(group.occurrences, 'recorded')} · latest ${moment(group.last_seen)}</span></summary>
    <p><b>What happened:</b> ${group.meaning}</p>
    <p><b>What to check:</b> ${group.next_step}</p>
    <p class="quiet">First occurrence in these results: ${moment(group.first_seen)}. The details below describe the latest occurrence in this group.</p>
    <details><summary>Technical details for troubleshooting</summary><dl>${raw(
      facts.map(([label, value]) => html`<dt>${label}</dt><dd>${value}</dd>`),
    )}</dl></details></details>`;
}
