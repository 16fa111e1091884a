/*
 * Lists what was imported undecided, prices such a request as an order of today, and settles it
 * with a decision that may place that order. Preview and review both build the order with
 * payloadOf, so the total that is shown and the order that is placed start from the same payload.
 * A separate route puts the unsent items of an existing order on its bill and takes them off that
 * order's list. Both routes that write do so inside records.together.
 */
import type { ImportedRequest } from '../../../../src/orders/imported/imported-request';
import type { OrderPayload, OrderPayloadLine, Table, UnsentItem } from '../../../../src/shared/records';
import { listedStores, requireRight, requireStore } from '../../access';
import { lineOf, type OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { priceOrder } from '../../order-prices';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { guestSalesType } from '../customer/menu/public-menu';
import { addLines, kitchenPrint, openBill, ownOrder, placeOrder } from './orders';

type RequestRow = ImportedRequest & Row;

/** What an earlier system left undecided, and the items that it never sent. */
export const importedRequests: Family = service => {
  const { records, now } = service;
  // An id that isn't there and one whose store yields nothing for this account get the same reply,
  // so the reply doesn't tell whether the request exists.
  const requestOf = (id: string, account: Parameters<typeof requireStore>[0]) => {
    const request = records.get<RequestRow>('imported-requests', Number(id));
    if (!request || !requireStore(account, request.store_id)) throw notFound('This request');
    return request;
  };
  return newRoutes()
    .get('/api/imported-order-requests', c => {
      requireRight(c.var.account, 'orders', 'read');
      const store = listedStores(c.var.account, c.req.query('store_id'));
      return { data: records.list<RequestRow>('imported-requests', { store }) };
    })
    .post('/api/imported-order-requests/:id{\\d+}/preview', async c => {
      requireRight(c.var.account, 'orders', 'create');
      const { table_id } = await bodyFields(c);
      const payload = payloadOf(service, requestOf(c.req.param('id'), c.var.account), table_id);
      const lines = payload.lines.map((line, index) => lineOf(service, payload, line, index + 1));
      return { data: { grand_total: priceOrder(service, payload, lines).grand_total } };
    })
    .post('/api/imported-order-requests/:id{\\d+}/review', async c => {
      const { action, expected_update_time, table_id, reason } = await bodyFields(c);
      // Restoring places an order and so needs the right to create; other actions only change the
      // request and need the right to update.
      requireRight(c.var.account, 'orders', action === 'restored' ? 'create' : 'update');
      const request = requestOf(c.req.param('id'), c.var.account);
      // The caller sends the update time it has seen. If two registers have the request open, the
      // one that comes second meets a decision and gets the 409 instead of placing a second order.
      if (request.decision || request.update_time !== expected_update_time)
        throw new ServiceError(409, 'REQUEST_CHANGED', 'Somebody has decided on this request. Open it again.');
      const data = records.together(() => {
        const order =
          action === 'restored' ? placeOrder(service, payloadOf(service, request, table_id), c.var.account) : null;
        const status = String(action);
        const decision = { action: status, time: now(), reason: String(reason ?? ''), order_id: order?.id ?? null };
        records.change('imported-requests', request, { status, active: false, decision });
        return { order };
      });
      return { data };
    })
    .post('/api/orders/:id{\\d+}/legacy-drafts/place', async c => {
      const body = await bodyFields(c);
      // The set compares strictly, so ids that come as text, such as '7', must become numbers
      // first.
      const wanted = new Set((body.event_ids as number[]).map(Number));
      const known = ownOrder(service, c);
      const items = ((known.legacy_unsubmitted_items ?? []) as (UnsentItem & { item_id: number })[]).filter(item =>
        wanted.has(item.event_id),
      );
      // Asked again after the items are placed, it finds none of them and replies with the last
      // print, without opening the bill or adding the lines twice.
      if (!items.length) return { data: { ...known, kitchen_print: known.last_import_print }, already_placed: true };
      const order = openBill(service, c, body);
      const data = records.together(() => {
        const asked = items.map(({ item_id, quantity }) => ({ item_id, quantity })) as OrderPayloadLine[];
        const grown = addLines(service, order, asked);
        // addLines is counted on to append: with 3 lines before and 2 asked for, slice(3) gives
        // the 2 that are new to the kitchen.
        const added = grown.lines.slice(order.lines.length);
        const left = order.legacy_unsubmitted_items!.filter(item => !wanted.has(item.event_id));
        const print = kitchenPrint(added);
        const fields = { legacy_unsubmitted_items: left, last_import_print: print };
        return { ...(records.change('orders', grown, fields) as OrderRow), kitchen_print: print };
      });
      return { data, already_placed: false };
    });
};

/** The request as an order of today. */
function payloadOf(service: Service, { imported, store_id, name }: RequestRow, table_id: unknown): OrderPayload {
  const { records } = service;
  const { payload, contact, notes } = imported;
  const channel = payload?.channel ?? 'pickup';
  const table = table_id ? records.get<Table & Row>('tables', Number(table_id)) : undefined;
  if (channel === 'dine_in' && !table) throw new ServiceError(422, 'TABLE_REQUIRED', 'Choose a current table.');
  const delivery = channel === 'delivery' && {
    delivery: { customer_name: contact?.name ?? '', customer_phone: contact?.phone ?? '', address: '' },
  };
  // Of an imported line only item, quantity and notes are carried over. A name 'Rani' and the
  // notes 'No ice' become 'Rani · No ice'; if one is empty, the other stands without a dot.
  return {
    store_id,
    channel,
    // Fees hang on it.
    sales_type_id: guestSalesType(service, store_id!, channel)?.id ?? null,
    table_id: table?.id ?? null,
    guest_count: 1,
    ...delivery,
    notes: [name, notes].filter(Boolean).join(' · '),
    lines: imported.lines.map(({ quantity, notes, ...line }) => ({
      item_id: (line as Row & typeof line).item_id,
      quantity,
      notes,
    })),
  } as unknown as OrderPayload;
}
