import { buildReceiptData } from '../../../../src/print/document/build-receipt-data';
import type { Table } from '../../../../src/shared/records';
import { listedStores, requireRight, requireStore } from '../../access';
import type { Account } from '../../accounts';
import type { OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { autoApproval, type GuestRequest, reviewGuestRequest } from '../../live/guest-requests';
import { recordPrint } from '../../print-jobs';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound } from '../../service-error';
import { sourceOf } from './order-printing';

/** The register that prints a request's bill: the first that asked. */
const PRINTED_BY = 'qr-printed-by';
/** So long it may ask again: the reply may have been lost. */
const GIVEN_AGAIN_MS = 60_000;

/** What guests order themselves: it waits for a cashier, and one register prints its bill. */
export const guestRequests: Family = service => {
  const { records, values } = service;
  const isGivenTo = ({ signIn, user }: Account, request: number) => {
    const before = values.get<{ by: string; at: number }>(PRINTED_BY, request);
    return !before || (before.by === nameOf(signIn, user) && service.now() - before.at < GIVEN_AGAIN_MS);
  };
  const waiting = (store: number | number[]) =>
    records.list<GuestRequest>('qr-requests', { store, where: { status: 'pending' } });
  return newRoutes()
    .get('/api/qr-approvals', c => {
      requireRight(c.var.account, 'orders', 'read');
      const requests = waiting(listedStores(c.var.account, c.req.query('store_id')));
      return { data: requests.map(request => ({ ...request, ...seatsOf(service, request) })) };
    })
    .get('/api/qr-approvals/settings', c => {
      requireRight(c.var.account, 'orders', 'read');
      return { data: autoApproval(service, requireStore(c.var.account, c.req.query('store_id')) ?? 0) };
    })
    .patch('/api/qr-approvals/:id{\\d+}', async c => {
      requireRight(c.var.account, 'orders', 'update');
      const { status } = await bodyFields(c);
      return { data: reviewGuestRequest(service, Number(c.req.param('id')), status, c.var.account) };
    })
    .get('/api/qr-approvals/approved-prints', c => {
      requireRight(c.var.account, 'orders', 'read');
      const store = listedStores(c.var.account, c.req.query('store_id'));
      const approved = records.list<GuestRequest>('qr-requests', { store, where: { status: 'approved' } });
      const pending = waiting(store);
      const qr_revision = { count: pending.length, latest_id: pending.at(-1)?.id ?? 0 };
      return { data: approved.map(({ id }) => id).filter(id => isGivenTo(c.var.account, id)), qr_revision };
    })
    .post('/api/qr-approvals/:id{\\d+}/cashier-print', async c => {
      requireRight(c.var.account, 'orders', 'read');
      const store = requireStore(c.var.account, (await bodyFields(c)).store_id);
      const request = requestOf(service, Number(c.req.param('id')), store);
      // Whoever comes later would print a second bill.
      if (request.status !== 'approved' || !isGivenTo(c.var.account, request.id)) return { data: [] };
      const { user, signIn } = c.var.account;
      if (!values.get(PRINTED_BY, request.id))
        values.set(PRINTED_BY, request.id, { by: nameOf(signIn, user), at: service.now() });
      const order = records.get<OrderRow>('orders', request.order_id!);
      // Paid in the meantime: there is no bill to bring.
      if (!order?.outstanding) return { data: [] };
      const bill = buildReceiptData(sourceOf(service, order, c.var.account), { type: 'bill' });
      const document = { ...bill.document, request_id: request.id, claim_token: request.public_id };
      return { data: [{ ...bill, document }] };
    })
    .post('/api/qr-approvals/:id{\\d+}/cashier-print-lan', async c => {
      const body = await bodyFields(c);
      const request = requestOf(service, Number(c.req.param('id')), requireStore(c.var.account, body.store_id));
      if (body.claim_token !== request.public_id) throw notFound('This document');
      recordPrint(service, records.get<OrderRow>('orders', request.order_id!)!, body);
      return { data: { printed: true } };
    });
};

function nameOf({ device_id }: Account['signIn'], { id }: Account['user']): string {
  return device_id ?? `user ${id}`;
}

function requestOf({ records }: Service, id: number, store: number | undefined): GuestRequest {
  const request = records.get<GuestRequest>('qr-requests', id);
  if (!request || request.store_id !== store) throw notFound('This request');
  return request;
}

/** How many sit at the table of a request now, and how many could. */
function seatsOf({ records }: Service, { store_id, table_id }: GuestRequest): { seated?: number; capacity?: number } {
  const table = table_id && records.get<Table & Row>('tables', table_id);
  if (!table) return {};
  const bills = records.list<OrderRow>('orders', {
    store: store_id!,
    where: { closed_time: null, 'table_ids[]': table.id },
  });
  return { seated: bills.reduce((sum, { guest_count }) => sum + (guest_count ?? 0), 0), capacity: table.capacity ?? 0 };
}
