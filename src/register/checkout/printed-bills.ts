import type { Order } from '../../shared/records';

/** What printed by itself since the page opened, by `billPrintKey`: an unchanged bill prints once. */
export const checkoutBillsPrinted = new Set<string>();

/** What of an order its bill is known by. */
interface BilledOrder extends Pick<Order, 'store_id' | 'grand_total'> {
  id: number | string;
  lines: readonly { id: number | string; quantity: number; line_total: number }[];
}

/** Changes with every line, quantity and amount of the bill. A checker copy has "checker:" in front. */
export function billPrintKey({ store_id, id, lines, grand_total }: BilledOrder): string {
  const rows = lines.map(line => `${line.id}-${line.quantity}-${line.line_total}`);
  return `${store_id}:${id}:${rows.join('|')}:${grand_total}`;
}

/** Somebody else's hand printed it: the payment need not. */
export function rememberPrintedBill(bill: BilledOrder): void {
  checkoutBillsPrinted.add(billPrintKey(bill));
}
