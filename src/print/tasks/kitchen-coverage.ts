/*
 * Turns the coverage of the kitchen plans into the markup of the routing view: counts, warnings,
 * two filters and a table. coverageMarkup is the way in; it passes the rows through visibleRows,
 * which narrows and sorts them, on to coverageTable. The keys of LABELS are at once the allowed
 * coverage values, the options of the filter and the sort order, so moving a key changes all
 * three. No state is kept here: the filter and the search text come in with each call.
 */
import { html, type Markup, raw } from '../../shared/page/html';

/** Which products the outlet's kitchen plans reach. */
export interface KitchenCoverage {
  data: CoverageRow[];
  /** How many of each, and how many plans there are. */
  meta: { unassigned?: number; variant_only?: number; legacy_fallback?: number; plans?: number };
}

export interface CoverageRow {
  name: string;
  sku?: string | null;
  category_name?: string | null;
  /**
   * Only 'combo' is told apart when drawn; whatever else stands here is shown as an item.
   */
  kind: 'item' | 'combo' | string;
  coverage: keyof typeof LABELS;
  routes: { name: string; type: string }[];
}

/** What needs attention comes first. */
const LABELS = {
  unassigned: 'Unassigned',
  variant_only: 'Variant only',
  legacy_fallback: 'Legacy fallback',
  assigned: 'Assigned',
};

type Translate = (text: string) => string;

export function coverageMarkup(coverage: KitchenCoverage, filter: string, search: string, t: Translate): Markup {
  const { unassigned, variant_only, legacy_fallback, plans } = coverage.meta;
  const counts = [
    ['Unassigned', unassigned],
    ['Variant only', variant_only],
    ['Legacy fallback', legacy_fallback],
    ['Printer plans', plans],
  ] as const;
  // Each entry is a text or false, and only a text becomes a paragraph. A missing plan count is
  // treated like 0, so the first warning shows for both.
  const warnings = [
    !plans && 'No kitchen printer plans are configured.',
    !!legacy_fallback &&
      'Uncategorized combos currently use the legacy all-printers fallback. Assign a category and review the kitchen plans.',
  ];
  // The screen's input handler goes by the ids task-coverage and task-search, and its redraw finds
  // the filter block again by coverage-filters, so these ids must change in both places or in
  // neither.
  return html`<ul class="coverage-counts">${raw(counts.map(([label, count]) => html`<li>${t(label)}: <b>${count ?? 0}</b></li>`))}</ul>
    ${raw(warnings.map(warning => !!warning && html`<p class="note warn">${t(warning)}</p>`))}
    <p class="quiet">${t('Variant-only plans do not cover every order of the base item.')}</p>
    <div class="task-filters" id="coverage-filters">
      <label class="field"><select id="task-coverage" aria-label="${t('Coverage')}">
        <option value="all">${t('Coverage (View All)')}</option>
        ${raw(Object.entries(LABELS).map(([value, label]) => html`<option value="${value}"${raw(value === filter && html` selected`)}>${t(label)}</option>`))}
      </select></label>
      <label class="field"><input type="search" id="task-search" value="${search}" placeholder="${t('Search items or categories')}" aria-label="${t('Search items or categories')}"></label>
    </div>
    ${raw(coverageTable(visibleRows(coverage.data, filter, search), t))}`;
}

/**
 * A blank search keeps every row, because each text includes the empty string. A null sku or
 * category joins as nothing. Sorting works on the filtered copy, so the caller's array keeps its
 * order. An 'assigned' row has index 3 and an 'unassigned' one index 0, which puts the latter on
 * top; a coverage that LABELS lacks gets -1 and comes before both.
 */
function visibleRows(rows: CoverageRow[], filter: string, search: string): CoverageRow[] {
  const wanted = search.trim().toLowerCase();
  const order = Object.keys(LABELS);
  return rows
    .filter(({ coverage }) => filter === 'all' || coverage === filter)
    .filter(({ name, sku, category_name }) => [name, sku, category_name].join(' ').toLowerCase().includes(wanted))
    .sort((one, other) => order.indexOf(one.coverage) - order.indexOf(other.coverage));
}

function coverageTable(rows: CoverageRow[], t: Translate): Markup {
  if (!rows.length) return html`<p class="empty">${t('No matching items.')}</p>`;
  const head = ['Item', 'Category', 'Coverage', 'Printer plans'].map(label => html`<th>${t(label)}</th>`);
  // A coverage without a label is shown as it came, and it gets the warning badge like everything
  // but 'assigned'.
  const body = rows.map(
    ({ name, kind, sku, category_name, coverage, routes }) => html`<tr>
      <td><strong data-no-translate>${name}</strong><span class="quiet">${t(kind === 'combo' ? 'Combo' : 'Item')} · ${sku || '—'}</span></td>
      <td data-no-translate>${category_name || '—'}</td>
      <td><span class="badge${coverage !== 'assigned' && ' warn'}">${t(LABELS[coverage] ?? coverage)}</span></td>
      <td data-no-translate>${raw(routes.length ? routes.map(route => html`<div>${route.name} · ${route.type}</div>`) : html`—`)}</td>
    </tr>`,
  );
  return html`<div class="card task-table"><table><thead><tr>${raw(head)}</tr></thead><tbody>${raw(body)}</tbody></table></div>`;
}
