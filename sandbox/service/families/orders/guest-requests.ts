/*
 * Shows guests' own orders to cashiers for review and hands the bill of an approved one to a
 * single register. A register polls approved-prints for the ids meant for it, fetches the
 * documents through cashier-print, which notes who took them, and reports the printing to
 * cashier-print-lan with the claim token it found in the document. The note under PRINTED_BY is
 * what keeps other registers from printing the same bill, so the list and the fetch both ask
 * isGivenTo.
 */
import type { ReceiptData } from '../../../../src/print/document/receipt-data';
import { tablesOf } from '../../../../src/shared/order-tables';
import type { CashierProfile, Table } from '../../../../src/shared/records';
import { listedStores, requireRight, requireStore } from '../../access';
import type { Account } from '../../accounts';
import type { OrderRow } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { openBillOf } from '../../live/guest-bill';
import { autoApproval, type GuestRequest, reviewerName, reviewGuestRequest } from '../../live/guest-requests';
import { recordPrint } from '../../print-jobs';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound } from '../../service-error';
import { documentOf } from './order-printing';

/** The register that prints a request's bill: the one that approved it, and the first that asks when that one doesn't. */
const PRINTED_BY = 'qr-printed-by';
/**
 * The reviewer's head start: until it is over, other registers don't get the request, unless it
 * was accepted alone.
 */
const KEPT_FOR_REVIEWER_MS = 25_000;
/** So long it may ask again: the reply may have been lost. */
const GIVEN_AGAIN_MS = 60_000;

/** What guests order themselves: it waits for a cashier, and one register prints its bill. */
export const guestRequests: Family = service => {
  const { records, values } = service;
  // Say A approves at 0 s. A may print at once, B only after 25 s. If B takes it at 30 s, B may
  // ask again until just before 90 s, and A no longer gets it.
  const isGivenTo = (account: Account, { id, reviewed_by, reviewed_time = 0, accepted_alone }: GuestRequest) => {
    const before = values.get<{ by: string; at: number }>(PRINTED_BY, id);
    const name = reviewerName(account);
    if (before) return before.by === name && service.now() - before.at < GIVEN_AGAIN_MS;
    // A request without a review time counts as reviewed long ago, so it is free to whoever asks
    // first.
    return !!accepted_alone || reviewed_by === name || service.now() - reviewed_time > KEPT_FOR_REVIEWER_MS;
  };
  const waiting = (store: number | number[]) =>
    records.list<GuestRequest>('qr-requests', { store, where: { status: 'pending' } });
  return newRoutes()
    .get('/api/qr-approvals', c => {
      requireRight(c.var.account, 'orders', 'read');
      const requests = waiting(listedStores(c.var.account, c.req.query('store_id')));
      const asked = ({ items }: GuestRequest) => items.map(({ quantity, name }) => ({ quantity, name }));
      // Items are cut down to quantity and name, and the table is the one where the guests sit
      // now.
      return { data: requests.map(request => ({ ...seated(service, request), items: asked(request) })) };
    })
    .get('/api/qr-approvals/settings', c => {
      requireRight(c.var.account, 'orders', 'read');
      return { data: autoApproval(service, requireStore(c.var.account, c.req.query('store_id')) ?? 0) };
    })
    .patch('/api/qr-approvals/:id{\\d+}', async c => {
      requireRight(c.var.account, 'orders', 'update');
      const { status } = await bodyFields(c);
      const { order_id = null } = reviewGuestRequest(service, Number(c.req.param('id')), status, c.var.account);
      return { data: { order_id } };
    })
    .get('/api/qr-approvals/approved-prints', c => {
      requireRight(c.var.account, 'orders', 'read');
      const store = listedStores(c.var.account, c.req.query('store_id'));
      const approved = records.list<GuestRequest>('qr-requests', { store, where: { status: 'approved' } });
      const pending = waiting(store);
      // Lets the register notice new or settled requests from the same poll; with nothing pending,
      // both numbers are 0.
      const qr_revision = { count: pending.length, latest_id: pending.at(-1)?.id ?? 0 };
      const own = approved.filter(request => isGivenTo(c.var.account, request));
      return { data: own.map(({ id }) => id), qr_revision };
    })
    .post('/api/qr-approvals/:id{\\d+}/cashier-print', async c => {
      requireRight(c.var.account, 'orders', 'read');
      const store = requireStore(c.var.account, (await bodyFields(c)).store_id);
      const request = requestOf(service, Number(c.req.param('id')), store);
      // Whoever comes later would print a second bill.
      if (request.status !== 'approved' || !isGivenTo(c.var.account, request)) return { data: [] };
      // Written the first time only. Asking again doesn't move the time, so repeats can't stretch
      // the 60 seconds.
      if (!values.get(PRINTED_BY, request.id))
        values.set(PRINTED_BY, request.id, { by: reviewerName(c.var.account), at: service.now() });
      const order = records.get<OrderRow>('orders', request.order_id!);
      return { data: order ? documentsOf(service, order, request, c.var.account) : [] };
    })
    .post('/api/qr-approvals/:id{\\d+}/cashier-print-lan', async c => {
      const body = await bodyFields(c);
      const request = requestOf(service, Number(c.req.param('id')), requireStore(c.var.account, body.store_id));
      // The token is the request's public id, which documentsOf puts into the document, so the
      // report has to come from someone who has that id.
      if (body.claim_token !== request.public_id) throw notFound('This document');
      recordPrint(service, records.get<OrderRow>('orders', request.order_id!)!, body);
      return { data: { printed: true } };
    });
};

/** What the register prints of an accepted request for its guests. */
function documentsOf(service: Service, order: OrderRow, request: GuestRequest, { user }: Account): ReceiptData[] {
  const profile = service.records.get('cashier-profiles', order.store_id) as unknown as CashierProfile;
  // One that a cashier was paid for in the meantime has its receipt.
  const isReceiptDue = !!request.payment && profile.print_rules.auto_customer_bill_after_checkout;
  // A bill with something outstanding prints as a bill. A settled one prints a receipt if the
  // request has a payment and the cashier profile prints receipts after checkout; otherwise there
  // is no document.
  const paper = order.outstanding ? 'bill' : isReceiptDue && 'receipt';
  const documents = paper ? [documentOf(service, order, user, { type: paper })] : [];
  const claim = { request_id: request.id, claim_token: request.public_id };
  return documents.map(data => ({ ...data, document: { ...data.document, ...claim } }));
}

function requestOf({ records }: Service, id: number, store: number | undefined): GuestRequest {
  const request = records.get<GuestRequest>('qr-requests', id);
  // A request of another store is answered like one that doesn't exist.
  if (!request || request.store_id !== store) throw notFound('This request');
  return request;
}

/** With the table where its guests sit now: their bill may have moved. */
function seated(service: Service, request: GuestRequest): GuestRequest {
  const bill = request.table_id ? openBillOf(service, request) : undefined;
  // A request from table 4 whose bill is now at table 7 is shown at 7. If the bill covers both 4
  // and 7, it stays at 4.
  const isMoved = !!bill?.table_id && !tablesOf(bill).includes(request.table_id!);
  const now = isMoved ? { ...request, table_id: Number(bill.table_id), table_name: bill.table_name! } : request;
  // Counts seats from the corrected table, not from the one stored in the request.
  return { ...now, ...seatsOf(service, now) };
}

/** How many sit at the table of a request now, and how many could. */
function seatsOf({ records }: Service, { store_id, table_id }: GuestRequest): { seated?: number; capacity?: number } {
  // Without a table, or when it no longer exists, both numbers are left out instead of being shown
  // as 0.
  const table = table_id && records.get<Table & Row>('tables', table_id);
  if (!table) return {};
  // Adds up the open bills that include this table. A bill without a guest count adds 0 here, so
  // bills with 2 guests and with none given make 2.
  const bills = records.list<OrderRow>('orders', {
    store: store_id!,
    where: { closed_time: null, 'table_ids[]': table.id },
  });
  return { seated: bills.reduce((sum, { guest_count }) => sum + (guest_count ?? 0), 0), capacity: table.capacity ?? 0 };
}
