/** What the screen that faces the customer shows. */
export interface CustomerDisplaySnapshot {
  version: 1;
  updated_at: number;
  /** The outlet that it belongs to; empty when any display may show it. */
  store_key: string;
  store_logo_url: string;
  stage: 'idle' | 'checkout' | 'partial';
  store_name: string;
  order_number: string;
  table_name: string;
  member_name: string;
  lines: CustomerDisplayLine[];
  subtotal: number;
  discount: number;
  tax_fees: number;
  rounding: number;
  total: number;
  paid: number;
  due: number;
}

export interface CustomerDisplayLine {
  name: string;
  detail: string;
  quantity: number;
  line_total: number;
  /** Already ordered, or still on the ticket. */
  state: 'placed' | 'current';
}

export interface CustomerDisplayContent {
  /** The address of the page that the app opens on the display. */
  path: string;
  displayId?: number;
  data: CustomerDisplaySnapshot;
}
