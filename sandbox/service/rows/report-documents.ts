/*
 * Turns a report's table into a document of titled sections, and derives that document's address
 * and title from the report's path. The query decides between the whole table and the details of
 * one row. That row is looked up among the rows as they came, and only then is its period
 * rewritten for display; the other order would break the match on the period.
 */
import { menus } from '../../../src/backoffice/reports/operations/operations-kinds';
import { titles } from '../../../src/backoffice/reports/sales/sales-kinds';
import { families } from '../../../src/backoffice/reports/workspace/workspace-families';
import { reversedDate } from '../../../src/shared/reports/report-cells';
import type { DocumentSection, ReportDocument } from '../../../src/shared/reports/report-document';
import type { ReportRow, ReportTable } from '../../../src/shared/reports/report-reply';
import { fingerprint } from '../../../src/shared/reports/row-fingerprint';
import { ServiceError } from '../service-error';

export interface ReportName {
  /** Where its document is. */
  address: string;
  title: string;
}

/** The document of a report of the office, by the report's address; null for other tables. */
export function documentName(path: string): ReportName | null {
  // The path starts with a slash, so the first piece is empty: "/api/reports/summaries/x" gives
  // the group "summaries" and the family "x". Summaries have no further level, so that piece
  // serves as the kind, under "sales".
  const [, , , group, family = '', kind = ''] = path.split('/');
  if (group === 'summaries') return nameOf('sales', family, titles[family]);
  if (group === 'operations') return nameOf(family, kind, menus[family as keyof typeof menus]?.[kind]);
  if (group === 'workspace') return nameOf(family, kind, families[family]?.tabs.find(({ id }) => id === kind)?.title);
  return null;
}

/**
 * A kind missing from the lists arrives without a title and shows its own key instead.
 */
function nameOf(family: string, kind: string, title = kind): ReportName {
  return { address: `/api/reports/documents/${family}/${kind}`, title };
}

type Frame = Omit<ReportDocument, 'title' | 'sections' | 'notes'>;

/** A whole report, or one of its rows, made of what its table shows. */
export function reportDocument(
  title: string,
  report: ReportTable,
  query: Record<string, string>,
  frame: Frame,
): ReportDocument {
  const { columns, rows, totals, notes } = report;
  const fieldsOf = (title: string, values: ReportRow): DocumentSection => {
    // Totals hold only the columns that are added up; the others are left out here rather than
    // shown empty. The order stays that of the columns.
    const shown = columns.filter(({ key }) => Object.hasOwn(values, key));
    return { title, type: 'fields', rows: shown.map(({ key, label, type }) => ({ label, type, value: values[key] })) };
  };
  const row = wantedRow(rows, query);
  if (row) {
    const parts: DocumentSection[] = row.children?.length
      ? [{ title: 'Category Summary', type: 'table', columns, rows: row.children }]
      : [];
    return { ...frame, title, notes, sections: [fieldsOf('Details', shownRow(row)), ...parts] };
  }
  // An empty table gets no section of totals.
  const sums = Object.keys(totals).length > 0 && rows.length > 0 ? [fieldsOf('Total', totals)] : [];
  return {
    ...frame,
    title,
    notes,
    sections: [{ title: '', type: 'table', columns, rows: rows.map(shownRow) }, ...sums],
  };
}

/** Days and months as the table has them. */
function shownRow(row: ReportRow): ReportRow {
  return row.period ? { ...row, period: reversedDate(row.period) } : row;
}

/** What the row says decides. Its place only chooses among those that say the same. */
function wantedRow(rows: ReportRow[], query: Record<string, string>): ReportRow | undefined {
  const { detail_period, detail_row, row_key } = query;
  if (detail_period === undefined && detail_row === undefined) return undefined;
  const place = Number(detail_row);
  // A period, if given, wins over the place. Otherwise the nearest row with the same fingerprint
  // is taken: with place 4 and matches at 1 and 6, the distances are 3 and 2, so row 6.
  const found =
    detail_period === undefined
      ? rows
          .map((row, index) => ({ row, away: Math.abs(index - place) }))
          .filter(({ row }) => fingerprint(row) === row_key)
          .sort((one, other) => one.away - other.away)[0]?.row
      : rows.find(({ period }) => period === detail_period);
  // Failing here keeps a changed row from being replaced by its neighbour or by the whole report.
  if (!found) throw new ServiceError(409, 'ROW_CHANGED', 'This row has changed meanwhile. Load the report again.');
  return found;
}
