import { html, type Markup } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { dateTime, storeDateKey } from '../../../shell/texts/store-time';

/** The outlet's calendar day of an order's time: YYYY-MM-DD. */
export function cashierOrderDateKey(time: number): string {
  return storeDateKey(time);
}

/** "03/07" for 2026-03-07; other filters stand as they are. */
export function cashierOrderDateLabel(key: string | null | undefined): string {
  const [, month, day, ...rest] = String(key ?? '').split('-');
  return month && day && !rest.length ? `${month}/${day}` : String(key ?? '');
}

/** How the order was paid; nothing when that part of the page is missing. */
export function cashierOrderPayments(order: Order): Markup {
  const texts = { translate: tr, formatMoney: idr, formatDate: (time: number) => dateTime(time) };
  return globalThis.NalvoOrderPayments?.render(order, texts) ?? html``;
}
