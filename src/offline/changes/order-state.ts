/*
 * Applies changes of state to saved orders: held items released, bills split, fields, tables and
 * addresses changed, orders cancelled, and the progress of kitchen and delivery recorded. Most of
 * them go through one helper that finds the order, lays the new fields over it and stamps it last.
 * Splitting and delivery look for their order themselves, because they need both bills or search
 * by another number. An order that the device lacks is mostly answered from the request instead of
 * failing.
 */
import { calculate } from '../../shared/prices/charges/charge-engine';
import type { Order, SplitBills } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { rowById } from '../../shared/row-by-id';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { offlineLocalId } from '../device-ids';
import { localFirstEnabled } from '../device-support';
import { type ChangeReply, namedOrder, type OfflineChange, recordFields, stamp, unknownRecord } from './change';
import { localKitchenChange } from './kitchen-change';
import { moveOrder } from './table-move';

/** The kitchen gets what it was to wait for. */
export function fireHeldItems(change: OfflineChange): ChangeReply<Order> {
  // The refusal is thrown before any field is assigned, so the held lines stay held.
  return changeOrder(change, ({ lines, kitchen_payment_required }) => {
    // With the service's status: an unheard release would be looked for, and printed again after the payment.
    if (kitchen_payment_required)
      throw Object.assign(new CodedError('PAYMENT_REQUIRED', 'Complete payment first.'), { status: 409 });
    return {
      lines: lines.map(line => ({ ...line, kitchen_hold: false })),
      fired_kitchen_print: { mode: 'offline' },
      // All of them.
      fired_kitchen_line_ids: [],
    };
  });
}

/** Part of a bill becomes a bill of its own. */
export function splitOrder(change: OfflineChange): ChangeReply<SplitBills> {
  const { data, id, body, capturedAt, mutationId, localId, edit } = change;
  const source = data.orders.find(order => Number(order.id) === id);
  // Comes from a script of its own that may not be loaded, so it is looked up at each call.
  const preview = globalThis.NalvoCheckoutSplit?.offlinePreview;
  if (!preview)
    throw new Error(
      'Reconnect to Wi-Fi before splitting this bill. Its pricing cannot be recalculated safely offline.',
    );
  // Gets the calculation, the permissions and the ids handed in, and gives back both bills without
  // a request to the service.
  const bills = preview(source, data, body, {
    calculate,
    canSplit: can('orders', 'update'),
    canReadFees: can('fees'),
    canReadPromotions: can('promotions'),
    allowLocalIds: localFirstEnabled(),
    capturedAt,
    localId,
    mutationId,
    localLineId: index => offlineLocalId(capturedAt + index + 1),
  });
  // The source keeps its identity and only takes over the new fields. Both bills are saved after
  // the preview has succeeded, so a failure in it leaves no half of a split behind.
  Object.assign(edit(source!), bills.source);
  data.orders.unshift(bills.separated);
  return { data: { source: source!, separated: bills.separated } };
}

/** Another table or address, number of guests or memo. */
export function changeOrderFields(change: OfflineChange): ChangeReply<Order> {
  // Asks whether the field is there, not whether it has a value: a table_id of null is about the
  // place too.
  const isPlace = ['table_id', 'delivery'].some(name => Object.hasOwn(change.body, name));
  return isPlace ? moveOrder(change) : changeOrderStatus(change);
}

/**
 * Also takes the plain fields, such as the memo, that are sent without a status. Only a
 * cancellation needs more than copying them.
 */
export function changeOrderStatus(change: OfflineChange): ChangeReply<Order> {
  return change.body.status === 'cancelled'
    ? cancelOrder(change)
    : changeOrder(change, () => recordFields(change.body));
}

/** The service hears of it later: nobody else tells the kitchen what it needn't cook. */
function cancelOrder(change: OfflineChange): ChangeReply<Order> {
  const { data, body, capturedAt } = change;
  const named = rowById(data.operationReasons, Number(body.operation_reason_id))?.name;
  // A reason typed in goes before the name of the chosen one. With neither, it is empty text.
  const reason = String(body.cancellation_reason || named || '');
  const cashier_name = state.boot?.user.name;
  const order = changeOrder(change, ({ lines }) => {
    // Takes each line down to 0, so 2 pieces become a change of -2. Lines that give the kitchen
    // nothing to undo, such as held ones, yield no entry.
    const changes = lines.flatMap(line => localKitchenChange(line, 0) ?? []);
    return {
      ...recordFields(body),
      cancellation: { changes, reason, cancelled_time: capturedAt, ...(cashier_name && { cashier_name }) },
      kitchen_print: { mode: 'offline', local_required: true },
    };
  }).data;
  // An order that the device lacks may have no cancellation, and then there is nothing to call
  // off.
  const { changes = [] } = order.cancellation ?? {};
  // A copy, so that the message to the kitchen goes out with this reply and doesn't stay on the
  // saved order.
  return { data: { ...order, kitchen_revision: { type: 'cancellation', changes, reason } } };
}

/**
 * Leaves the order's own status alone: a bill whose food is ready is still open.
 */
export function changeKitchenStatus(change: OfflineChange): ChangeReply<Order> {
  return changeOrder(change, () => ({ kitchen_status: change.body.status as string }));
}

export function changeDeliveryStatus(change: OfflineChange): ChangeReply<Order> {
  const { data, id, body, edit } = change;
  // Another order may have the delivery's number for its own.
  const order =
    data.orders.find(({ delivery_id }) => Number(delivery_id) === id) ??
    data.orders.find(order => Number(order.id) === id);
  if (!order) return { data: unknownRecord(change) };
  // A request without a status keeps the one there is. If there is none either, the field isn't
  // written at all.
  const delivery_status = (body.status as string | undefined) ?? order.delivery_status;
  return { data: Object.assign(edit(order), delivery_status && { delivery_status }, stamp(change)) };
}

/**
 * The fields are worked out completely before the first is assigned, so an error in between
 * changes nothing. The stamp comes last and wins over fields of the same name in the request.
 */
function changeOrder(change: OfflineChange, fieldsOf: (order: Order) => Partial<Order>): ChangeReply<Order> {
  const order = namedOrder(change);
  return { data: order ? Object.assign(order, fieldsOf(order), stamp(change)) : unknownRecord(change) };
}
