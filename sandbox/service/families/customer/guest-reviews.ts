/*
 * Serves two public routes with which a guest asks whether an order can be reviewed and then sends
 * the review. Both go through the same eligibility check, so a phone that skips the first route is
 * still held to it by the second. A refused check comes back as plain data from the first route
 * and as a 409 from the second. A new review is stored inactive, tied to its order by the order's
 * public id, and that id is what later stops a second one.
 */
import type { ReplyTo } from '../../../../src/shared/requests/service';
import type { OrderRow } from '../../bills';
import { refuseBlocked } from '../../blocked-contacts';
import type { Row } from '../../demo/demo-business';
import { visitingMember } from '../../member-visits';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { publicStore } from './menu/public-menu';

type Eligibility = ReplyTo<'POST /api/public/store/{publicId}/evaluations/eligibility'>['data'];

/** Guests review an order that the cashier accepted, once. The office decides what others see. */
export const guestReviews: Family = service => {
  const { records } = service;
  return newRoutes()
    .post('/api/public/store/:publicId/evaluations/eligibility', async c => {
      const store = publicStore(service, c);
      const { order_public_id } = await bodyFields(c);
      return { data: eligibility(service, store, String(order_public_id)) };
    })
    .post('/api/public/store/:publicId/evaluations', async c => {
      const store = publicStore(service, c);
      const { order_public_id, ...typed } = await bodyFields(c);
      // Nothing is awaited between this check and the create below, so two copies of one review
      // sent together cannot both pass. Keep it that way.
      const { eligible, reason = '' } = eligibility(service, store, String(order_public_id));
      if (!eligible)
        throw new ServiceError(409, reason.toUpperCase(), REFUSED[reason] ?? 'This order cannot be reviewed.');
      // A rating of "4" passes as 4, while 4.5 or a missing one (NaN) is not in the list. Trimming
      // comes first, so spaces do not count towards the three characters.
      const [rating, content] = [Number(typed.rating), String(typed.content ?? '').trim()];
      const name = String(typed.display_name ?? '').trim();
      const isComplete = [1, 2, 3, 4, 5].includes(rating) && content.length >= 3 && content.length <= 1000;
      if (!isComplete || !name || name.length > 40)
        throw new ServiceError(422, 'REVIEW', 'Choose a rating, and write your name and your review.');
      // Without a signed-in member both become empty strings. A member's null email slips past the
      // default, hence the fallback when it is stored.
      const { phone = '', email = '' } = visitingMember(service, c, store) ?? {};
      refuseBlocked(service, store.id, { phone, email });
      records.create('evaluations', {
        company_id: store.company_id,
        store_id: store.id,
        name,
        code: null,
        status: 'active',
        active: false,
        data: { rating, content, customer_name: name, phone, email: email ?? '', order_public_id },
      });
      c.status(201);
      return {};
    });
};

const REFUSED: Record<string, string | undefined> = {
  already_submitted: 'You have already reviewed this order.',
  order_not_accepted: 'The cashier must accept your order before you can review it.',
  order_cancelled: 'Cancelled orders cannot be reviewed.',
};

function eligibility({ records }: Service, { id: store }: Row, public_id: string): Eligibility {
  const refused = (reason: string) => ({ eligible: false, reason });
  const order = records.first<OrderRow>('orders', { store, where: { public_id } });
  if (!order) {
    // A request still waiting for the cashier has no order yet, so its guest hears that, and not
    // just "unavailable".
    const request = records.first('qr-requests', { store, where: { public_id } });
    return refused(request?.status === 'pending' ? 'order_not_accepted' : 'unavailable');
  }
  if (order.status === 'cancelled') return refused('order_cancelled');
  const reviews = records.list<Row & { data?: { order_public_id?: string } }>('evaluations', { store });
  if (reviews.some(({ data }) => data?.order_public_id === public_id)) return refused('already_submitted');
  return { eligible: true };
}
