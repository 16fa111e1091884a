/*
 * Turns the cashier's choices into a split request, sends it, and sorts failures into those that
 * may be tried again and those that leave the outcome open. `submit` builds the body with
 * `payload` first, so a refusal is thrown before anything is sent. The model carries the state
 * from one call to the next: `busy` during a request, `committed` after a full answer and
 * `confirmationUnknown` after a lost one, and each of them stops a further submit.
 */
import { isOpenBill } from '../../../shared/bills';
import { tablesOf } from '../../../shared/order-tables';
import { quantity } from '../../../shared/quantity';
import type { Order, SplitBills, SplitDelivery, SplitRequest } from '../../../shared/records';
import { type SplitContext, type SplitModel, setQuantity, tableAvailability } from './split-model';

const TIME_MS = 18_000;
const UNKNOWN = 'Could not confirm the split. Close this screen and check both bills in Orders before trying again.';

/** How much of each delivery field the service keeps. */
export const DELIVERY_LENGTHS: Record<keyof SplitDelivery, number> = {
  customer_name: 120,
  customer_phone: 40,
  address: 500,
  province: 120,
  city: 120,
};

type SplitRules = Pick<SplitContext, 'order' | 'orders' | 'tables' | 'canSplit' | 'tableAvailable'>;

/** The request of a split; fails, with a message for the cashier, where it can't be made. */
export function payload(model: SplitModel, context: SplitRules): SplitRequest {
  // The bill is checked before the choices, so its message comes first when both are wrong.
  refuseBill(model.order, context.canSplit);
  const { channel, salesTypeId, selected, sourceMemberId, separatedMemberId } = model;
  // Id and channel must both match, so a type left over from another channel is not sent.
  const type = model.types.find(type => Number(type.id) === salesTypeId && type.channel === channel);
  if (!type) throw new Error('Configure an active Sales Type in back office');
  if (!selected.size) throw new Error('Select at least one item.');
  // Going through `setQuantity` once more checks and rounds each quantity at the moment of
  // sending. It has to come before `keepsSomething`, which reads the stored quantities.
  const lines = [...selected].map(id => ({ id, quantity: setQuantity(model, id, model.quantities.get(id)!) }));
  if (!keepsSomething(model)) throw new Error('Keep at least one item on the original bill.');

  // A table is optional for dine-in, and one still in the model is dropped for other channels.
  const table_id = channel === 'dine_in' ? model.tableId : null;
  const table = context.tables.find(({ id }) => Number(id) === table_id);
  if (table_id && !(table && tableAvailability(context, table)))
    throw new Error('Choose an available destination table.');
  // `separate_same_table` is true when the new bill stays at one of the original's tables, such as
  // 11 for a bill at [11]. Spreading false adds no key, so `delivery` is there only for that
  // channel.
  return {
    expected_update_time: model.order.update_time,
    channel,
    sales_type_id: Number(type.id),
    table_id,
    separate_same_table: !!table_id && tablesOf(model.order).includes(table_id),
    source_member_id: sourceMemberId,
    separated_member_id: separatedMemberId,
    lines,
    ...(channel === 'delivery' && { delivery: deliveryOf(model) }),
  };
}

/**
 * Only an explicit false refuses the role; undefined passes. A missing `paid_total` becomes NaN,
 * which is not above 0, and counts as unpaid.
 */
function refuseBill(order: Order, canSplit: boolean | undefined): void {
  if (canSplit === false) throw new Error('Your role cannot split orders.');
  if (!isOpenBill(order) || order.status === 'partially_paid' || order.kitchen_status === 'cancelled')
    throw new Error('This table bill is no longer available to split.');
  if (Number(order.paid_total) > 0 || order.inventory_deducted)
    throw new Error('Split the bill before recording any payment.');
  const { whole_discount_fixed, custom_fees } = order.checkout_adjustments ?? {};
  if (Number(whole_discount_fixed) > 0 || custom_fees?.length)
    throw new Error('Remove custom fees and fixed discounts before splitting, then apply them to the separate bills.');
}

/**
 * A line that isn't selected keeps its full quantity. With 3 of 3 pieces taken and the other lines
 * at 0, nothing is left and the result is false.
 */
function keepsSomething({ lines, selected, quantities }: SplitModel): boolean {
  return lines.some(line => {
    const id = Number(line.id);
    return quantity(Number(line.quantity) - (selected.has(id) ? quantities.get(id)! : 0)) > 0;
  });
}

function deliveryOf({ delivery }: SplitModel): SplitDelivery {
  // Walks the keys of `DELIVERY_LENGTHS`, so a field has to be listed there to be sent. Missing
  // values become empty text, and trimming comes before the cut so that spaces don't use up the
  // length.
  const fields = Object.entries(DELIVERY_LENGTHS).map(([name, length]) => {
    const text = String(delivery[name as keyof SplitDelivery] ?? '');
    return [name, text.trim().slice(0, length)];
  });
  const sent = Object.fromEntries(fields) as SplitDelivery;
  if (!sent.customer_name || !sent.address) throw new Error('Enter the delivery recipient and address.');
  return sent;
}

/** Splits the bill, once. A split whose answer got lost is never asked for again: it may have happened. */
export async function submit(model: SplitModel, context: SplitContext): Promise<SplitBills | undefined> {
  // A repeated press gets undefined instead of an error, so callers must not take undefined for a
  // finished split.
  if (model.busy || model.committed || model.confirmationUnknown) return undefined;
  // Stays ahead of `busy`: a refusal here leaves the model free to be corrected and submitted
  // again.
  const body = JSON.stringify(payload(model, context));
  model.busy = true;
  try {
    const url = `/api/orders/${model.order.id}/split`;
    const reply = (await context.api(url, { method: 'POST', body, timeoutMs: TIME_MS })) as {
      data?: SplitBills;
    } | null;
    // The error type matters: `isOutcomeOpen` counts a TypeError as open, and a reply without both
    // bills doesn't show what happened.
    if (!reply?.data?.source || !reply.data.separated) throw new TypeError('The split result is unavailable.');
    model.committed = reply.data;
    return reply.data;
  } catch (failure) {
    // A definite refusal keeps its own message, and the model may be submitted again.
    if (!isOutcomeOpen(failure)) throw failure;
    model.confirmationUnknown = true;
    throw new Error(UNKNOWN);
  } finally {
    model.busy = false;
  }
}

const LOST_ON_THE_WAY = ['BRIDGE_TIMEOUT', 'LOCAL_LAN_RETRY', 'LOCAL_LAN_NOT_READY', 'LOCAL_LAN_NO_MAIN'];

/** No answer, or a gateway's instead of the service's. */
function isOutcomeOpen(failure: unknown): boolean {
  const { status, name, code = '' } = failure as { status?: number; name?: string; code?: string };
  // A status decides alone: 409 or 500 is the service's own answer, 503 is not. Without one, the
  // kind of error or its code decides, and a plain Error counts as not split.
  if (status) return [502, 503, 504].includes(status);
  return failure instanceof TypeError || name === 'AbortError' || LOST_ON_THE_WAY.includes(code);
}
