import type { Markup } from '../../../shared/page/html';
import type { CheckoutAdjustment, CheckoutOptions, OperationReason, Order, OrderLine } from '../../../shared/records';

/** What the payment dialog tells the checkout's panels about one bill. A control without its handler is disabled. */
export interface CheckoutReferenceContext {
  order: Order;
  tr: (text: string) => string;
  idr: (amount: number | null | undefined) => string;
  /** A quantity as the cashier's language writes it. */
  number?: (value: number) => string;
  dateTime: (time: number) => string;
  /** An icon of the register's set, by its name. */
  icon?: (name: string) => Markup;
  toast: (message: string, kind: 'error') => void;
  /** On the ticket: who serves, and where. */
  staff: string;
  storeName: string;
  /** What the register calls a line, in the cashier's language. */
  lineName?: (line: OrderLine) => Markup;
  /** The register's tools. */
  rail?: Markup;

  api: (url: string) => Promise<unknown>;
  /** Reads what may be changed on the bill, under its id at the service; nothing when the cashier has left. */
  options?: () => Promise<{ data?: CheckoutOptions } | undefined>;
  /** The cashier is still where the context was made. */
  current?: () => boolean;
  /** Why discounts are given here. */
  reasons: readonly OperationReason[];
  /** Makes one change and shows the payment of the changed bill; fails with a message for the cashier. */
  apply: (adjustment: CheckoutAdjustment & { expected_update_time: number }) => Promise<unknown>;

  member?: (() => unknown) | undefined;
  newTicket?: (() => unknown) | undefined;
  edit?: (() => unknown) | undefined;
  pickup?: (() => unknown) | undefined;
  print?: (() => unknown) | undefined;
  /** Back to the products, for one thing more. */
  menu?: (() => unknown) | undefined;
  close?: (() => unknown) | undefined;
  orders?: (() => unknown) | undefined;
  drawer?: (() => unknown) | undefined;
}
