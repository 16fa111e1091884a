import type { Order } from './order';

/** One page of the register's order history. */
export interface OrderHistoryPage {
  data: Order[];
  /** Missing from a service that can't page the history. */
  meta?: OrderHistoryMeta;
  /** The whole record of one of the rows. */
  initial_detail?: Order | null;
}

export interface OrderHistoryMeta {
  page: number;
  page_count: number;
  /** The day of this page, or "all"; and the newest day with orders. */
  date: string;
  latest_date?: string;
  /** What the filters may offer. */
  cashiers: string[];
  statuses: string[];
  channels: { id: number; name: string; channel?: string }[];
}
