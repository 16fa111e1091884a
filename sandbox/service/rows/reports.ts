import type { Context } from 'hono';
import type { Resource } from '../../../src/shared/records';
import { requireRight, requireStore } from '../access';
import { newRoutes, type RequestContext, type Routes, type Service } from '../service';
import { notFound } from '../service-error';
import type { Fields } from '../store/records';
import { csvFile } from './csv';
import { type ReportRange, reportRange } from './report-range';

/**
 * Queries name their values: `@store`, `@company`, `@from` and `@to` (milliseconds; `@to` is the last one), `@now`,
 * `@timezone`, and `@` before any of the report's `filters`, which are empty texts when the request has none.
 */
interface ReportBase {
  path: string;
  /** What reading it needs; "reports" if it doesn't say. */
  right?: Resource | readonly Resource[];
  /** Fields of the request that the queries use. */
  filters?: string[];
}

/** One table, page by page: a query and its columns. At its address with "/export" it is a CSV file. */
export interface TableReport extends ReportBase {
  sql: string;
  /** Heading and kind of the query's columns, by name. Others go along unseen, such as "order_id". */
  columns: Record<string, [label: string, type: ColumnType]>;
  /** Columns that are added up over all pages. */
  totals?: string[];
  /** The column to sort by, with a "-" before it for the largest first. */
  sort?: string;
  notes?: string[];
  /** More of the reply, such as the choices of its filters. `ask` runs a query with the report's own values. */
  beside?: (ask: (sql: string) => Fields[], rows: Fields[]) => Fields;
}

/** Several figures in one reply, each by a query: a list of rows, or with `one` a single row. */
export interface FigureReport extends ReportBase {
  figures: Record<string, string | { one: string }>;
}

export type Report = TableReport | FigureReport;
export type ColumnType = 'text' | 'money' | 'number' | 'percent' | 'date' | 'interval' | 'enum' | 'local-date';

interface Asked {
  query: Record<string, string>;
  range: ReportRange;
  values: Fields;
  store: { name: string; timezone: string };
}

export function reportRoutes(service: Service, report: Report): Routes {
  const { records } = service;
  const routes = newRoutes();
  if ('figures' in report)
    return routes.get(report.path, c => {
      const { store, range, values } = askedOf(service, c, report);
      const figures = Object.entries(report.figures).map(([name, figure]) => [
        name,
        typeof figure === 'string' ? records.query(figure, values) : records.query(figure.one, values)[0],
      ]);
      return c.json({ data: { store, range, ...Object.fromEntries(figures) } });
    });
  return routes
    .get(report.path, c => c.json({ data: tablePage(service, report, askedOf(service, c, report)) }))
    .get(`${report.path}/export`, c => {
      const { values, query } = askedOf(service, c, report);
      const { by, direction } = sortOf(report, query);
      const rows = records.query(`SELECT * FROM (${report.sql}) ${by && `ORDER BY ${by} ${direction}`}`, values);
      const columns = Object.entries(report.columns).map(([key, [label]]) => ({ key, label }));
      return csvFile(`kuvo-pos-${report.path.split('/').at(-1)}.csv`, columns, rows);
    });
}

function askedOf({ now }: Service, c: Context<RequestContext>, { right, filters = [] }: ReportBase): Asked {
  const { account } = c.var;
  for (const resource of [right ?? 'reports'].flat()) requireRight(account, resource, 'read');
  const query = c.req.query();
  const id = requireStore(account, query.store_id) ?? account.signIn.selected_store_id;
  const store = account.stores.find(outlet => outlet.id === id);
  if (!store) throw notFound('This outlet');
  const { name, timezone = 'Asia/Jakarta', company_id: company } = store;
  const range = reportRange(query, timezone);
  const asked = Object.fromEntries(filters.map(filter => [filter, query[filter] ?? '']));
  const values = { ...asked, store: store.id, company, from: range.start, to: range.end - 1, now: now(), timezone };
  return { query, range, values, store: { name, timezone } };
}

/** The reply that the office's report tables read. */
function tablePage({ records }: Service, report: TableReport, { query, values }: Asked): Fields {
  const { sql, columns, totals = [], notes = [], beside } = report;
  const sums = totals.map(name => `sum("${name}") AS "${name}"`);
  const [whole] = records.query(`SELECT ${['count(*) AS total_rows', ...sums].join(', ')} FROM (${sql})`, values);
  const { total_rows, ...added } = whole as { total_rows: number };

  const page_size = Math.min(100, Math.max(1, Math.trunc(Number(query.page_size)) || 20));
  const pages = Math.max(1, Math.ceil(total_rows / page_size));
  const page = Math.min(pages, Math.max(1, Math.trunc(Number(query.page)) || 1));
  const { by, direction } = sortOf(report, query);
  const order = by && `ORDER BY ${by} ${direction}`;
  const rows = records.query(`SELECT * FROM (${sql}) ${order} LIMIT @_size OFFSET @_first`, {
    ...values,
    _size: page_size,
    _first: (page - 1) * page_size,
  });
  return {
    columns: Object.entries(columns).map(([key, [label, type]]) => ({ key, label, type })),
    rows,
    totals: added,
    numbered: true,
    total_top: totals.length > 0,
    ...{ page, pages, page_size, total_rows, sort: by.slice(1, -1), direction, warnings: [], notes },
    ...beside?.(query => records.query(query, values), rows),
  };
}

/** Only the report's own columns can be sorted by. */
function sortOf({ columns, sort = '' }: TableReport, query: Record<string, string>) {
  const asked = query.sort && Object.hasOwn(columns, query.sort) ? query.sort : '';
  const usual = sort.startsWith('-') ? 'desc' : 'asc';
  const name = asked || sort.replace(/^-/, '');
  const direction = asked ? (query.direction === 'desc' ? 'desc' : 'asc') : usual;
  return { by: name && `"${name}"`, direction };
}
