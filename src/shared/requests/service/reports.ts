import type { DashboardData, FinanceReport, Order, PaymentReport, SalesReport } from '../../records';
import type { ReportDocument } from '../../reports/report-document';
import type { ReportTable } from '../../reports/report-reply';

/** An outlet's figures of a day or a month, by the report's address. */
export interface FigureReports {
  '/api/reports/sales': SalesReport;
  /** The same at the register. */
  '/api/pos/reports/sales': SalesReport;
  '/api/reports/payments': PaymentReport;
  '/api/reports/finance': FinanceReport;
}

/** `anchor` is the day or the month: 2026-03-07 or 2026-03. */
type FigureQuery<Path> =
  | 'store_id'
  | 'period'
  | 'anchor'
  | (Path extends '/api/reports/payments' ? 'method' | 'search' : never)
  | (Path extends '/api/reports/finance' ? 'scope' : never);

type Figures = {
  [Path in keyof FigureReports as `GET ${Path}`]: {
    query: FigureQuery<Path>;
    reply: { data: FigureReports[Path] };
  };
};

/** As "pdf" or "xlsx". */
type FigureFiles = {
  [Path in keyof FigureReports as `GET ${Path}/export`]: { query: FigureQuery<Path> | 'format'; reply: Blob };
};

/** The office's many reports in a table: all are asked for, and answer, alike. */
type TableAddress = 'summaries/{kind}' | 'operations/{group}/{kind}' | 'workspace/{family}/{kind}';

/** Where one of them lies. */
export type ReportTablePath =
  | `/api/reports/summaries/${string}`
  | `/api/reports/operations/${string}/${string}`
  | `/api/reports/workspace/${string}/${string}`;

/** By what they are narrowed down. */
type FilterName =
  | 'search'
  | 'name'
  | 'status'
  | 'sales_type'
  | 'multi_menu'
  | 'category'
  | 'subcategory'
  | 'category_name'
  | 'ingredient_category'
  | 'supplier_code'
  | 'cancellation_type'
  | 'method_name'
  | 'receipt_type'
  | 'event_type'
  | 'order_number'
  | 'phone'
  | 'email'
  | 'card_type'
  | 'card_number'
  | 'entry_type'
  | 'expense_id'
  | 'employee_ids';

/** Times are those of the outlet's own clock; lists have commas between their parts. */
type TableQuery =
  | FilterName
  | ('store_id' | 'store_ids' | 'year' | 'month' | 'from' | 'to')
  | ('layout' | 'page' | 'page_size' | 'sort' | 'direction');

type Tables = {
  [Address in TableAddress as `GET /api/reports/${Address}`]: { query: TableQuery; reply: { data: ReportTable } };
};

type Workbooks = {
  [Address in TableAddress as `GET /api/reports/${Address}/export`]: { query: TableQuery | 'lang'; reply: Blob };
};

/** One row of the report alone: by its day or month, or by its place and what it says. */
type DocumentQuery = TableQuery | 'lang' | 'detail_period' | 'detail_row' | 'row_key';

/** What the outlets sold and took. */
export interface ReportRequests extends Figures, FigureFiles, Tables, Workbooks {
  'GET /api/dashboard': {
    /** A range by the outlet's clock, or `through_now` for the day so far. Without either, only what needs attention. */
    query: 'store_id' | 'start_local' | 'end_local' | 'through_now';
    reply: { data: NeedsAttention & Partial<DashboardData> };
  };
  'GET /api/reports/documents/{family}/{kind}': { query: DocumentQuery; reply: { data: ReportDocument } };
  'GET /api/reports/documents/{family}/{kind}/pdf': { query: DocumentQuery; reply: Blob };
  'GET /api/reports/order-documents/{id}': { query: 'store_id' | 'lang'; reply: { data: ReportDocument } };
  'GET /api/reports/order-documents/{id}/pdf': { query: 'store_id' | 'lang'; reply: Blob };
}

export interface NeedsAttention {
  open_orders: number;
  low_stock: DashboardData['low_stock'];
  recent_orders: Pick<
    Order,
    'id' | 'order_number' | 'channel' | 'table_name' | 'create_time' | 'status' | 'kitchen_status'
  >[];
}
