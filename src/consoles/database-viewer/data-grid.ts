/*
 * Turns column names and rows into table markup, or into a titled placeholder when there are no
 * rows. Cells take their text from `cellText`, which is exported so that other output can word
 * values alike.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { ViewerRow } from '../../shared/requests/service/consoles/database-viewer';
import { pageText as t } from '../../shared/screen/company-request';

const REDACTED = '[REDACTED]';

export interface Sorting {
  sort?: string | null;
  direction: 'asc' | 'desc';
}

/** Any rows under their column names; with `sorting`, the heads sort. What the database holds is never translated. */
export function gridMarkup(columns: readonly string[], rows: readonly ViewerRow[], sorting?: Sorting): Markup {
  if (!rows.length) return emptyMarkup('No rows returned', 'The table or query result is empty.');
  const heads = columns.map(column => {
    // False for a column that is not the sorted one; the head relies on `html` leaving false out.
    const arrow = sorting?.sort === column && (sorting.direction === 'desc' ? ' ↓' : ' ↑');
    return sorting ? html`<th data-sort="${column}">${column}${arrow}</th>` : html`<th>${column}</th>`;
  });
  // Cells are looked up by name, so their order follows `columns`, not the row's own keys.
  const lines = rows.map(row => html`<tr>${raw(columns.map(column => cellMarkup(row[column])))}</tr>`);
  return html`<table class="data-grid" data-no-translate><thead><tr>${raw(heads)}</tr></thead><tbody>${raw(lines)}</tbody></table>`;
}

export function emptyMarkup(title: string, text: string): Markup {
  return html`<div class="empty"><strong>${t(title)}</strong><p>${t(text)}</p></div>`;
}

function cellMarkup(value: unknown): Markup {
  // Null leaves early: `cellText` would give the plain word null, which a text value could hold as
  // well.
  if (value === null) return html`<td title="NULL"><i class="null-value">NULL</i></td>`;
  const text = cellText(value);
  const shown = value === REDACTED ? html`<span class="redacted-value">${text}</span>` : html`${text}`;
  return html`<td title="${text}">${raw(shown)}</td>`;
}

/** Null and structured values as JSON, a missing one as nothing. */
export function cellText(value: unknown): string {
  // 0 and false keep their text, since `??` replaces only null and undefined.
  return typeof value === 'object' ? JSON.stringify(value) : String(value ?? '');
}
