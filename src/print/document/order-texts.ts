import type { PrintCopy } from './print-copy';
import { textIn } from './print-language';
import type { PrintRow } from './print-model';
import { OTHER_TEXT } from './print-texts';
import type { PrintedOrder } from './receipt-data';

const CHANNEL_TERMS: Record<string, string> = { pickup: 'pickupChannel', delivery: 'deliveryChannel' };

export function channelName({ order, said }: PrintCopy): string {
  return order.channel ? said(CHANNEL_TERMS[order.channel] ?? order.channel) : '';
}

export function customerName({ order, term }: PrintCopy): string {
  const recipient = guestName(order) || order.delivery?.customer_name;
  return order.member_name || recipient || order.guests?.[0]?.name || term('customer');
}

/** The first guest's name. The register only counts its guests: "Guest 1" makes way for anybody who is known. */
export function guestName({ guests }: PrintedOrder): string {
  const name = guests?.[0]?.name ?? '';
  return /^Guest \d+$/.test(name) ? '' : name;
}

/** Whether the document says by itself which member the order belongs to. */
export function namesMember({ isFinancial, order }: PrintCopy): boolean {
  return isFinancial && !!order.member_name;
}

/** Orders of an earlier system name their waiter themselves, or had none. */
export function waiterName({ order, data }: PrintCopy): string {
  if (order.staff_context) return order.staff_context.service_staff?.name ?? '';
  return data.waiter?.name || data.cashier?.name || '';
}

export function waiterRow(copy: PrintCopy): PrintRow | false {
  const name = copy.flags.waiter && waiterName(copy);
  return !!name && { left: textIn(OTHER_TEXT, 'waiter', copy.language), right: name };
}

export function paymentState({ data, said }: PrintCopy): string {
  return said(data.document.payment_state || 'unpaid');
}
