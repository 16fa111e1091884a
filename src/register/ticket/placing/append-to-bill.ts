import type { Order, OrderLine, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';

/** Adds the ticket's lines to a placed bill, and answers the bill. Without the service the device keeps the change. */
export async function appendToBill(billId: number, payload: OrderPayload): Promise<Order> {
  const known = Number(state.order?.id) === billId ? state.order! : { update_time: 0, lines: [] };
  const request = { method: 'POST', body: JSON.stringify(payload) };
  // Nothing names these lines: sent again, they would stand on the bill twice.
  const reply = await sendBillChange({ ...known, id: billId }, `/api/orders/${billId}/lines`, request, now =>
    withNewLines(now, known.lines, payload.lines),
  );
  return reply.data;
}

/** The bill, when the lines arrived and only the reply was lost. */
function withNewLines(bill: Order, before: OrderLine[], sent: OrderPayloadLine[]): { data: Order } | undefined {
  const known = new Set(before.map(({ id }) => id));
  const added = bill.lines.filter(({ id }) => !known.has(id)).slice(-sent.length);
  if (added.length < sent.length || !added.every((line, index) => isSame(line, sent[index]!))) return undefined;
  const line_ids = added.filter(({ kitchen_hold }) => !kitchen_hold).map(({ id }) => id);
  return { data: { ...bill, kitchen_print: { mode: line_ids.length ? 'device' : 'held', line_ids } } };
}

function isSame(line: OrderLine, { item_id, combo_id, option_id, quantity, notes }: OrderPayloadLine): boolean {
  const same = (one: unknown, other: unknown) => Number(one || 0) === Number(other || 0);
  return (
    same(line.item_id, item_id) &&
    same(line.combo_id, combo_id) &&
    same(line.option_id, option_id) &&
    same(line.quantity, quantity) &&
    (line.notes || '') === (notes || '')
  );
}
