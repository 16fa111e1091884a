import type { PrintCopy } from './print-copy';
import { textIn } from './print-language';
import type { PrintRow } from './print-model';
import { OTHER_TEXT } from './print-texts';

const CHANNEL_TERMS: Record<string, string> = { pickup: 'pickupChannel', delivery: 'deliveryChannel' };

export function channelName({ order, said }: PrintCopy): string {
  return order.channel ? said(CHANNEL_TERMS[order.channel] ?? order.channel) : '';
}

export function customerName({ order, term }: PrintCopy): string {
  return order.member_name || order.guests?.[0]?.name || term('customer');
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
