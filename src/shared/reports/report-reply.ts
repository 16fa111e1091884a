import type { Markup } from '../page/html';
import type { Store } from '../records';
import type { Services } from '../screen/services';

export type ReportColumnType = 'money' | 'number' | 'percent' | 'date' | 'interval' | 'enum' | 'local-date';

export interface ReportColumn {
  /** The row's field, and what the service sorts by. */
  key: string;
  label: string;
  /** Any other type is text. */
  type: ReportColumnType | (string & {});
}

/** A field for each column, and what the row opens or belongs to. */
export interface ReportRow {
  [field: string]: unknown;
  key?: string;
  /** Rows below it, of the same shape. */
  children?: ReportRow[];
  category?: string;
  /** A month or a day. */
  period?: string;
  order_id?: number;
  timezone?: string;
}

export interface ReportChoice {
  id: number | string;
  name: string;
  parent_category_id?: number | string | null;
  sales_type_name?: string;
}

/** A page of a report, as the service adds it up. Its labels, warnings and notes are English. */
export interface ReportTable {
  columns: ReportColumn[];
  rows: ReportRow[];
  /** Over all pages. */
  totals: Record<string, unknown>;
  numbered: boolean;
  total_top?: boolean;
  page: number;
  pages: number;
  page_size: number;
  total_rows: number;
  sort: string;
  direction: 'asc' | 'desc';
  warnings: string[];
  notes: string[];
  filters?: Record<string, ReportChoice[]>;
  options?: Record<string, ReportChoice[]>;
  /** The saved handover that each row opens. */
  handover_details?: (number | string | null)[];
  language?: string;
}

/** By the outlet's clocks: days, or minutes. */
export interface ReportRange {
  from: string;
  to: string;
}

/** What a report screen is handed by the page that opens it. */
export interface ReportModuleContext extends Pick<Services, 'api' | 'tr' | 'number' | 'idr' | 'can'> {
  kind?: string | undefined;
  group?: string;
  store: Store;
  stores?: Store[];
  userId?: number;
  esc: (value: unknown) => string;
  /** The tabs above the report. */
  nav: (active?: string) => Markup;
  /** Whether the person still looks at it. */
  isCurrent?: () => boolean;
  /** The service's time: the device's clock may be wrong. */
  now?: () => number;
  /** What it shows has changed elsewhere: where it is open already, its figures are read anew. */
  again?: boolean;
  /** The time that its address names; else it opens with today. */
  range?: ReportRange | undefined;
}
