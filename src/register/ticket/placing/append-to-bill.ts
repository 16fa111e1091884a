import type { LocalPlacement, Order, OrderLine, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { isLineOf, kitchenPrintOf } from './earlier-attempt';

/** Adds the ticket's lines to a placed bill, and answers the bill. Without the service the device keeps the change. */
export async function appendToBill(
  billId: number,
  payload: OrderPayload,
  { clientId }: LocalPlacement,
): Promise<Order> {
  const known = Number(state.order?.id) === billId ? state.order! : { update_time: 0, lines: [] };
  // Also after a reload the same lines are the same change: sent as another, they would stand on the bill twice.
  const request = { method: 'POST', body: JSON.stringify(payload), operationId: clientId };
  const reply = await sendBillChange({ ...known, id: billId }, `/api/orders/${billId}/lines`, request, now =>
    withNewLines(now, known.lines, payload.lines),
  );
  return reply.data;
}

/** The bill, when the lines arrived and only the reply was lost. */
function withNewLines(bill: Order, before: OrderLine[], sent: OrderPayloadLine[]): { data: Order } | undefined {
  const known = new Set(before.map(({ id }) => id));
  const added = bill.lines.filter(({ id }) => !known.has(id)).slice(-sent.length);
  if (added.length < sent.length || !added.every((line, index) => isLineOf(line, sent[index]!))) return undefined;
  return { data: { ...bill, kitchen_print: kitchenPrintOf(added) } };
}
