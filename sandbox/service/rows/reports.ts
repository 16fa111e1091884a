import type { Context } from 'hono';
import type { Resource } from '../../../src/shared/records';
import type { DocumentSection, ReportDocument } from '../../../src/shared/reports/report-document';
import type { ReportColumn, ReportRow, ReportTable } from '../../../src/shared/reports/report-reply';
import type { QueryOf, ReplyTo } from '../../../src/shared/requests/service';
import type { FigureReports } from '../../../src/shared/requests/service/reports';
import { closesAfterMidnight } from '../../../src/shared/time/business-date';
import { formatTime, wallClock } from '../../../src/shared/time/wall-clock';
import { hasRight, requireRight, requireStore } from '../access';
import type { Account } from '../accounts';
import { newRoutes, type RequestContext, type Routes, type Service } from '../service';
import { notFound } from '../service-error';
import type { Fields } from '../store/records';
import { pdfFile } from './pdf-file';
import { documentName, type ReportName, reportDocument } from './report-documents';
import { type ReportRange, reportRange } from './report-range';
import { reportWords } from './report-texts';
import { workbookOf } from './workbook';

/** One of them stands for all tables: they are asked for, and answer, alike. */
type TableRequest = 'GET /api/reports/summaries/{kind}';

/**
 * Queries name their values: `@store`, `@company`, `@from` and `@to` (milliseconds; `@to` is the last one), `@now`,
 * `@timezone`, `@first_hour` (the outlet's hour at `@from`), `@day_from` and `@day_to` (the same range, but whole days
 * end at midnight, not when the outlet closes), and `@` before any of the report's `filters`, which are
 * empty texts when the request has none. `@first_day` and `@last_day` are the business days of a range without times,
 * and empty otherwise. `@outlets` is a JSON list: the request's "store_ids", all of the person's in the company for the
 * scope "company", or the outlet alone. `@spans` has the range of each of them by its own clocks.
 */
interface ReportBase {
  path: string;
  /** What reading it needs; "reports" if it doesn't say. */
  right?: Resource | readonly Resource[];
  /** Fields of the request that the queries use. */
  filters?: QueryOf<TableRequest | `GET ${keyof FigureReports}`>[];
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
  beside?: (ask: Ask, rows: ReportRow[]) => Partial<ReportTable>;
}

/** Several figures in one reply, each by a query: a list of rows, or with `one` a single row. */
export interface FigureReport extends ReportBase {
  figures: Record<string, string | { one: string }>;
  /** What the reply makes of them, when it isn't just these. */
  reply?: (figures: Figures, values: Fields) => Fields;
  /** What its files hold, at its address with "/export": "pdf" all of it, "xlsx" the tables. */
  file?: (figures: Figures, hasCosts: boolean) => Pick<ReportDocument, 'title' | 'sections' | 'notes'>;
  /** More tables of its workbook, which are too long for paper. `ask` runs a query with the report's own values. */
  sheets?: (figures: Figures, ask: Ask) => ReportSheet[];
}

export type Ask = <Found = Fields>(sql: string) => Found[];
export type ReportSheet = Extract<DocumentSection, { type: 'table' }>;
export type Figures = Record<string, Fields[] & Fields>;

export type Report = TableReport | FigureReport;
export type ColumnType = 'text' | 'money' | 'number' | 'percent' | 'date' | 'interval' | 'enum' | 'local-date';

interface Asked {
  query: Record<string, string>;
  range: ReportRange;
  values: Fields;
  store: { name: string; timezone: string };
}

export function reportRoutes(service: Service, report: Report): Routes {
  const routes = newRoutes();
  if ('figures' in report) return figureRoutes(service, report);
  const named = documentName(report.path);
  if (named) routes.route('/', documentRoutes(service, report, named));
  return routes
    .get(report.path, (c): ReplyTo<TableRequest> => {
      const asked = askedOf(service, c, report);
      return { data: tablePage(service, allowedPart(report, c.var.account), asked, pageSize(asked.query)) };
    })
    .get(`${report.path}/export`, c => {
      const asked = askedOf(service, c, report);
      const { columns, ...whole } = tablePage(
        service,
        allowedPart(report, c.var.account),
        asked,
        Number.MAX_SAFE_INTEGER,
      );
      const name = `kuvo-pos-${report.path.split('/').at(-1)}`;
      const rows = sheetRows({ columns, ...whole }, reportWords(asked.query.lang)('Total'));
      return sheetFile(name, [{ title: 'Sheet1', columns, rows }], asked.store.timezone, asked.query.lang);
    });
}

/** What the screen shows: rows with their parts below them, and the totals. */
function sheetRows({ columns, rows, totals }: ReportTable, total: string): Fields[] {
  const first = columns[0]!.key;
  const parts = ({ children = [], ...row }: ReportRow) => [
    row,
    ...children.map(part => ({ ...part, [first]: `${row[first]} › ${part[first]}` })),
  ];
  const isAdded = rows.length > 0 && Object.keys(totals).length > 0;
  return [...rows.flatMap(parts), ...(isAdded ? [{ ...totals, [first]: total }] : [])];
}

/** The report as a document, and that as a PDF file. */
function documentRoutes(service: Service, report: TableReport, { address, title }: ReportName): Routes {
  const made = (c: Context<RequestContext>) => {
    const asked = askedOf(service, c, report);
    const { query, range, store } = asked;
    const { account } = c.var;
    const whole = tablePage(service, allowedPart(report, account), asked, Number.MAX_SAFE_INTEGER);
    const frame = { store, range, operator: account.user.name, generated_at: service.now() };
    return reportDocument(title, whole, query, frame);
  };
  return newRoutes()
    .get(address, (c): ReplyTo<'GET /api/reports/documents/{family}/{kind}'> => ({ data: made(c) }))
    .get(`${address}/pdf`, c => pdfFile(`kuvo-pos-${address.split('/').at(-1)}`, made(c), c.req.query('lang')));
}

function figureRoutes(service: Service, report: FigureReport): Routes {
  const read = (c: Context<RequestContext>) => {
    const { store, range, values } = askedOf(service, c, report);
    const days = [...new Set([values.first_day, values.last_day])].join('_');
    const figures = Object.entries(report.figures).map(([name, figure]) => [
      name,
      typeof figure === 'string' ? service.records.query(figure, values) : service.records.query(figure.one, values)[0],
    ]);
    const found = Object.fromEntries(figures) as Figures;
    const ask: Ask = <Found>(sql: string) => service.records.query<Found>(sql, values);
    const whole = (report.reply?.(found, values) ?? found) as Figures;
    // Whoever may read the books sees what was earned.
    const isOpen = report.right === 'finance' || hasRight(c.var.account, 'cogs');
    return { store, range, days, ask, figures: isOpen ? whole : withoutCosts(whole) };
  };
  return newRoutes()
    .get(report.path, c => {
      const { figures, store, range } = read(c);
      return { data: { store, range, ...figures } };
    })
    .get(`${report.path}/export`, c => {
      if (!report.file) return c.notFound();
      const { figures, days, ask, ...frame } = read(c);
      const { account } = c.var;
      const content = report.file(figures, hasRight(account, 'cogs'));
      const scope = c.req.query('scope') === 'company' ? '-company' : '';
      const name = `kuvo-pos-${report.path.split('/').at(-1)}${scope}-${days}`;
      if (c.req.query('format') === 'pdf')
        return pdfFile(
          name,
          { ...content, ...frame, operator: account.user.name, generated_at: service.now() },
          c.req.header('Accept-Language'),
        );
      const tables = content.sections.filter(section => section.type === 'table');
      const sheets = [...tables, ...(report.sheets?.(figures, ask) ?? [])];
      return sheetFile(name, sheets, frame.store.timezone, c.req.header('Accept-Language'));
    });
}

function hiddenColumns(columns: TableReport['columns'], account: Account): string[] {
  return Object.entries(columns).flatMap(([name, [, , right]]) => (right && !hasRight(account, right) ? name : []));
}

/** Fields that tell costs, whether or not they are columns. */
const COSTS = /cogs|cost|margin|gross_profit/;

/** The report without the columns that the person has no right to. */
function allowedPart(report: TableReport, account: Account): TableReport {
  const hidden = hiddenColumns(report.columns, account);
  const hasCosts = hasRight(account, 'cogs');
  const isOpen = (name: string) => !hidden.includes(name) && (hasCosts || !COSTS.test(name));
  const { totals = [], beside } = report;
  return {
    ...report,
    columns: only(report.columns, isOpen),
    totals: totals.filter(isOpen),
    beside(ask, rows) {
      const more = beside?.(ask, rows);
      return { ...more, rows: (more?.rows ?? rows).map(row => openFields(row, isOpen)) };
    },
  };
}

function withoutCosts(figures: Figures): Figures {
  const isOpen = (name: string) => !COSTS.test(name);
  const open = (figure: unknown) => {
    if (Array.isArray(figure)) return figure.map(row => openFields(row, isOpen));
    return figure && typeof figure === 'object' ? openFields(figure as Fields, isOpen) : figure;
  };
  return Object.fromEntries(Object.entries(figures).map(([name, figure]) => [name, open(figure)])) as Figures;
}

function openFields(row: Fields, isOpen: (name: string) => boolean): Fields {
  const open = only(row, isOpen);
  const { children } = open;
  return Array.isArray(children) ? { ...open, children: children.map(child => openFields(child, isOpen)) } : open;
}

function only<Value>(fields: Record<string, Value>, isOpen: (name: string) => boolean): Record<string, Value> {
  return Object.fromEntries(Object.entries(fields).filter(([name]) => isOpen(name)));
}

function columnList(columns: TableReport['columns']): ReportColumn[] {
  return Object.entries(columns).map(([key, [label, type]]) => ({ key, label, type }));
}

/** A spreadsheet knows no epoch milliseconds. */
function sheetFile(
  name: string,
  tables: Pick<ReportSheet, 'title' | 'columns' | 'rows'>[],
  timezone: string,
  language?: string,
): Promise<Response> {
  const words = reportWords(language);
  const cellOf = (value: unknown, type: string) => {
    if (type === 'enum' && value) return words(String(value));
    return type === 'date' && value ? formatTime(Number(value), timezone) : value;
  };
  const sheets = tables.map(({ title, columns, rows }) => ({
    title: words(title),
    columns: Object.fromEntries(columns.map(({ key, label }) => [key, words(label)])),
    rows: rows.map(row => Object.fromEntries(columns.map(({ key, type }) => [key, cellOf(row[key], type)]))),
  }));
  return workbookOf(`${name}.xlsx`, sheets);
}

function askedOf(
  { now }: Service,
  c: Context<RequestContext>,
  { right, filters = [], period, columns = {} }: ReportBase & Partial<Pick<TableReport, 'columns'>>,
): Asked {
  const { account } = c.var;
  for (const resource of [right ?? 'reports'].flat()) requireRight(account, resource, 'read');
  const query = c.req.query();
  const id = requireStore(account, query.store_id) ?? account.signIn.selected_store_id;
  const store = account.stores.find(outlet => outlet.id === id);
  if (!store) throw notFound('This outlet');
  const { name, timezone = 'Asia/Jakarta', company_id: company } = store;
  const named = (query.store_ids?.split(',') ?? []).flatMap(other => requireStore(account, other) ?? []);
  const own = account.stores.filter(outlet => outlet.company_id === company).map(({ id }) => id);
  const outlets = named.length ? named : query.scope === 'company' ? own : [store.id];
  const time = period ? { anchor: query[period] ?? '' } : query;
  const closing = closesAfterMidnight(store);
  const { days, ...range } = reportRange(time, timezone, closing, c.req.header('Accept-Language'));
  const late = days ? closing : 0;
  const [first_day, last_day] = days ?? ['', ''];
  const spans = account.stores.flatMap(outlet => {
    if (!outlets.includes(outlet.id)) return [];
    const ownClosing = closesAfterMidnight(outlet);
    const { start, end, days } = reportRange(time, outlet.timezone || 'Asia/Jakarta', ownClosing);
    const [from, to, night] = [start, end - 1, days ? ownClosing : 0];
    return { store: outlet.id, from, to, day_from: from - night, day_to: to - night };
  });
  // What nobody may see, nobody finds out by searching either.
  const closed = hiddenColumns(columns, account);
  const asked = Object.fromEntries(
    filters.map(filter => [filter, closed.includes(filter) ? '' : (query[filter] ?? '')]),
  );
  const values = {
    ...asked,
    store: store.id,
    company,
    from: range.start,
    to: range.end - 1,
    first_day,
    last_day,
    now: now(),
    timezone,
    day_from: range.start - late,
    day_to: range.end - 1 - late,
    first_hour: Number(wallClock(range.start, timezone).slice(11, 13)),
    outlets: JSON.stringify(outlets),
    spans: JSON.stringify(spans),
  };
  const of = named.length ? account.stores.filter(({ id }) => named.includes(id)) : [];
  const places = of.map(outlet => outlet.name).join(', ') || name;
  return {
    query,
    range,
    values,
    store: { name: query.scope === 'company' ? (store.brand_name ?? name) : places, timezone },
  };
}

function pageSize(query: Record<string, string>): number {
  return Math.min(100, Math.max(1, Math.trunc(Number(query.page_size)) || 20));
}

/** The reply that the office's report tables read. */
function tablePage(
  { records }: Service,
  report: TableReport,
  { query, values }: Asked,
  page_size: number,
): ReportTable {
  const { sql, columns, totals = [], notes = [], beside } = report;
  const sums = totals.map(name => `sum([${name}]) AS [${name}]`);
  const [whole] = records.query(`SELECT ${['count(*) AS total_rows', ...sums].join(', ')} FROM (${sql})`, values);
  const { total_rows, ...added } = whole as { total_rows: number };

  const pages = Math.max(1, Math.ceil(total_rows / page_size));
  const page = Math.min(pages, Math.max(1, Math.trunc(Number(query.page)) || 1));
  const { by, direction } = sortOf(report, query);
  const order = by && `ORDER BY ${by} ${direction}`;
  const rows = records.query<ReportRow>(`SELECT * FROM (${sql}) ${order} LIMIT @_size OFFSET @_first`, {
    ...values,
    _size: page_size,
    _first: (page - 1) * page_size,
  });
  return {
    columns: columnList(columns),
    rows,
    totals: added,
    numbered: true,
    total_top: totals.length > 0,
    page,
    pages,
    page_size,
    total_rows,
    sort: by.slice(1, -1),
    direction,
    warnings: [],
    notes,
    ...beside?.(<Found>(query: string) => records.query<Found>(query, values), rows),
  };
}

/** Only the report's own columns can be sorted by. */
function sortOf(
  { columns, sort = '' }: Pick<TableReport, 'columns' | 'sort'>,
  query: Record<string, string>,
): { by: string; direction: 'asc' | 'desc' } {
  const asked = query.sort && Object.hasOwn(columns, query.sort) ? query.sort : '';
  const usual = sort.startsWith('-') ? 'desc' : 'asc';
  const name = asked || sort.replace(/^-/, '');
  const direction = asked ? (query.direction === 'desc' ? 'desc' : 'asc') : usual;
  // In double quotes, a name that the query lacks would pass for a text.
  return { by: name && `[${name}]`, direction };
}
