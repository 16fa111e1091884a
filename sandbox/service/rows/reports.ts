import type { Context } from 'hono';
import type { Resource } from '../../../src/shared/records';
import type { ReportTable } from '../../../src/shared/reports/report-reply';
import { formatTime } from '../../../src/shared/wall-clock';
import { hasRight, requireRight, requireStore } from '../access';
import type { Account } from '../accounts';
import { closesAfterMidnight } from '../business-date';
import { newRoutes, type RequestContext, type Routes, type Service } from '../service';
import { notFound } from '../service-error';
import type { Fields } from '../store/records';
import { pdfFile } from './pdf-file';
import { documentName, type ReportName, reportDocument } from './report-documents';
import { type ReportRange, reportRange } from './report-range';
import { workbookFile } from './workbook';

/**
 * Queries name their values: `@store`, `@company`, `@from` and `@to` (milliseconds; `@to` is the last one), `@now`,
 * `@timezone`, and `@` before any of the report's `filters`, which are empty texts when the request has none. `@first_day`
 * and `@last_day` are the business days of a range without times, and empty otherwise.
 */
interface ReportBase {
  path: string;
  /** What reading it needs; "reports" if it doesn't say. */
  right?: Resource | readonly Resource[];
  /** Fields of the request that the queries use. */
  filters?: string[];
  /** The field that says the time, where it isn't a range. */
  period?: 'year' | 'month' | 'to';
}

/** One table, page by page: a query and its columns. At its address with "/export" it is a workbook. */
export interface TableReport extends ReportBase {
  sql: string;
  /**
   * Heading and kind of the query's columns, by name, and the right without which nobody gets them. Others go along
   * unseen, such as "order_id".
   */
  columns: Record<string, [label: string, type: ColumnType, right?: Resource]>;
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
  const named = documentName(report.path);
  if (named) routes.route('/', documentRoutes(service, report, named));
  return routes
    .get(report.path, c => {
      const asked = askedOf(service, c, report);
      return c.json({ data: tablePage(service, allowedPart(report, c.var.account), asked, pageSize(asked.query)) });
    })
    .get(`${report.path}/export`, c => {
      const { values, query, store } = askedOf(service, c, report);
      const { sql, columns, ...part } = allowedPart(report, c.var.account);
      const { by, direction } = sortOf({ columns, ...part }, query);
      const rows = records.query(`SELECT * FROM (${sql}) ${by && `ORDER BY ${by} ${direction}`}`, values);
      const cells = rows.map(row => sheetRow(row, columns, store.timezone));
      const heads = Object.entries(columns).map(([key, [label]]) => [key, label]);
      return workbookFile(`kuvo-pos-${report.path.split('/').at(-1)}.xlsx`, Object.fromEntries(heads), cells);
    });
}

/** The report as a document, and that as a PDF file. */
function documentRoutes(service: Service, report: TableReport, { address, title }: ReportName): Routes {
  const made = (c: Context<RequestContext>) => {
    const asked = askedOf(service, c, report);
    const { query, range, store } = asked;
    const { account } = c.var;
    const whole = tablePage(service, allowedPart(report, account), asked, Number.MAX_SAFE_INTEGER);
    const frame = { store, range, operator: account.user.name, generated_at: service.now() };
    return reportDocument(title, whole as unknown as ReportTable, query, frame);
  };
  return newRoutes()
    .get(address, c => c.json({ data: made(c) }))
    .get(`${address}/pdf`, c => pdfFile(`kuvo-pos-${address.split('/').at(-1)}`, made(c)));
}

/** The report without the columns that the person has no right to. */
function allowedPart(report: TableReport, account: Account): TableReport {
  const hidden = Object.keys(report.columns).filter(name => {
    const [, , right] = report.columns[name]!;
    return right && !hasRight(account, right);
  });
  const { totals = [], beside } = report;
  return {
    ...report,
    columns: without(report.columns, hidden),
    totals: totals.filter(name => !hidden.includes(name)),
    beside(ask, rows) {
      const more = beside?.(ask, rows);
      return { ...more, rows: ((more?.rows as Fields[] | undefined) ?? rows).map(row => openFields(row, hidden)) };
    },
  };
}

function openFields(row: Fields, hidden: string[]): Fields {
  const open = without(row, hidden);
  const { children } = open;
  return Array.isArray(children) ? { ...open, children: children.map(child => openFields(child, hidden)) } : open;
}

function without<Value>(fields: Record<string, Value>, hidden: string[]): Record<string, Value> {
  return Object.fromEntries(Object.entries(fields).filter(([name]) => !hidden.includes(name)));
}

/** A spreadsheet knows no epoch milliseconds. */
function sheetRow(row: Fields, columns: TableReport['columns'], timezone: string): Fields {
  const cells = Object.entries(columns).map(([key, [, type]]) => {
    const value = row[key];
    return [key, type === 'date' && value ? formatTime(value as number, timezone) : value];
  });
  return Object.fromEntries(cells);
}

function askedOf({ now }: Service, c: Context<RequestContext>, { right, filters = [], period }: ReportBase): Asked {
  const { account } = c.var;
  for (const resource of [right ?? 'reports'].flat()) requireRight(account, resource, 'read');
  const query = c.req.query();
  const id = requireStore(account, query.store_id) ?? account.signIn.selected_store_id;
  const store = account.stores.find(outlet => outlet.id === id);
  if (!store) throw notFound('This outlet');
  for (const other of query.store_ids?.split(',') ?? []) requireStore(account, other);
  const { name, timezone = 'Asia/Jakarta', company_id: company } = store;
  const time = period ? { anchor: query[period] ?? '' } : query;
  const { days, ...range } = reportRange(time, timezone, closesAfterMidnight(store));
  const [first_day, last_day] = days ?? ['', ''];
  const asked = Object.fromEntries(filters.map(filter => [filter, query[filter] ?? '']));
  const values = {
    ...asked,
    ...{ store: store.id, company, from: range.start, to: range.end - 1, first_day, last_day, now: now(), timezone },
  };
  return { query, range, values, store: { name, timezone } };
}

function pageSize(query: Record<string, string>): number {
  return Math.min(100, Math.max(1, Math.trunc(Number(query.page_size)) || 20));
}

/** The reply that the office's report tables read. */
function tablePage({ records }: Service, report: TableReport, { query, values }: Asked, page_size: number): Fields {
  const { sql, columns, totals = [], notes = [], beside } = report;
  const sums = totals.map(name => `sum("${name}") AS "${name}"`);
  const [whole] = records.query(`SELECT ${['count(*) AS total_rows', ...sums].join(', ')} FROM (${sql})`, values);
  const { total_rows, ...added } = whole as { total_rows: number };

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
function sortOf({ columns, sort = '' }: Pick<TableReport, 'columns' | 'sort'>, query: Record<string, string>) {
  const asked = query.sort && Object.hasOwn(columns, query.sort) ? query.sort : '';
  const usual = sort.startsWith('-') ? 'desc' : 'asc';
  const name = asked || sort.replace(/^-/, '');
  const direction = asked ? (query.direction === 'desc' ? 'desc' : 'asc') : usual;
  return { by: name && `"${name}"`, direction };
}
