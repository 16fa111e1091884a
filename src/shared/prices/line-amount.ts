import { money } from '../money/money';
import type { OrderLine } from '../records';

type Priced = Partial<Pick<OrderLine, 'unit_price' | 'quantity' | 'timed_session'>>;

/** What a line costs before any discount. Time is billed in whole rupiah: cash can't settle parts of one. */
export function lineAmount({ unit_price, quantity, timed_session: session }: Priced): number {
  const price = Number(unit_price ?? 0);
  if (!session?.charged_minutes) return money(price * Number(quantity ?? 0));
  return Math.round((price * session.charged_minutes) / session.unit_minutes);
}
