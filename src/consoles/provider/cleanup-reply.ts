/** What a deletion would remove. */
export interface SalesCleanupPreview {
  company: { name: string };
  store: { name: string; timezone: string };
  /** By kind of record; "orders" are the sales orders, all others depend on them. */
  related: Record<string, number>;
  totals: { grand_total: number; paid_total: number };
  status_counts: Record<string, number>;
  channel_counts: Record<string, number>;
  sample_orders: {
    order_number: string;
    create_time: number;
    status: string;
    channel: string;
    grand_total: number;
    paid_total: number;
  }[];
  retained_records: string[];
  confirmation_phrase: string;
  preview_token: string;
}

/** What it has removed. */
export interface SalesCleanupReceipt {
  deleted_orders: number;
  company: { name: string };
  store: { name: string };
  changes: Record<string, number>;
}
