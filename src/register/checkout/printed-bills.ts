import type { Order } from '../../shared/records';

/** What printed by itself since the page opened, by `billPrintKey`: an unchanged bill prints once. */
export const checkoutBillsPrinted = new Set<string>();

/** Changes with every line, quantity and amount of the bill. A checker copy has "checker:" in front. */
export function billPrintKey({ store_id, id, lines, grand_total }: Order): string {
  const rows = lines.map(line => `${line.id}-${line.quantity}-${line.line_total}`);
  return `${store_id}:${id}:${rows.join('|')}:${grand_total}`;
}
