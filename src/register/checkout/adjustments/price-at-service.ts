import { serviceIdOf } from '../../../shared/bills';
import type { CheckoutAdjustment, Order } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { onBill } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { deliveredCopy } from '../../ticket/open-bill';
import { checkoutPricingRequest, checkoutPricingTarget } from '../../ticket/prices/checkout-pricing-request';

const CONFLICT = 'This bill changed on another register. Refresh it before adjusting checkout.';

/** What the service alone can price. */
export type PricedAdjustment = Exclude<CheckoutAdjustment, { action: 'charges' }>;

/**
 * Has the service itself make one change of a bill as the cashier saw it, also while the register works from the
 * device. Answers the new bill; nothing when the cashier has left before the device had it.
 */
export async function priceAtService(
  known: Order,
  change: PricedAdjustment,
  isCurrent: () => boolean,
): Promise<Order | undefined> {
  const order = deliveredCopy(known);
  const target = checkoutPricingTarget(order);
  const expected_update_time = Number(order.update_time);
  if (!isPositive(expected_update_time)) throw conflict();
  const lines = change.action === 'line_discount' && {
    lines: change.lines.map(line => ({ ...line, id: serviceLineId(order, line.id) })),
  };
  const sent: SentTo<'PATCH /api/orders/{id}/checkout-adjustments'> = { ...change, ...lines, expected_update_time };
  const body = JSON.stringify(sent);
  const watermark = offline.localFirstEnabled() ? await readWatermark() : undefined;

  const look = change.action === 'member' && {
    arrived: onBill(target, now => {
      if (Number(now.update_time) === expected_update_time) return null;
      return sameId(now.member_id, change.member_id) ? now : undefined;
    }),
  };
  const url = `/api/orders/${target}/checkout-adjustments`;
  const { data } = await checkoutPricingRequest<ReplyTo<'PATCH /api/orders/{id}/checkout-adjustments'>>(
    url,
    { method: 'PATCH', body, ...look },
    isCurrent,
    { id: target },
  );
  if (!isCurrent()) return data;
  if (Number(data.id) !== target || !sameId(data.store_id, state.storeId)) throw conflict();
  if (watermark === undefined) return data;
  // The device keeps what is newer than the service's copy, and then says so.
  const stored = await orders.refreshLocalPushedOrder({ order_id: target }, { order: data, watermark });
  if (!isCurrent()) return undefined;
  if (!stored) throw conflict();
  return stored;
}

/** Lines that the device made have another id at the service. */
function serviceLineId({ lines }: Order, id: number): number {
  const line = lines.find(line => sameId(line.id, id));
  const target = line && serviceIdOf(line, state.offlineMode.mappings?.order_lines);
  if (!target) throw conflict();
  return target;
}

async function readWatermark(): Promise<number> {
  const { revision } = await offline.readInteractiveLocalPosData<{ revision?: number }>({ action: 'watermark' });
  const watermark = Number(revision ?? Number.NaN);
  if (!Number.isSafeInteger(watermark) || watermark < 0) throw conflict();
  return watermark;
}

function isPositive(value: number): boolean {
  return Number.isSafeInteger(value) && value > 0;
}

function conflict(): Error {
  return new Error(tr(CONFLICT));
}
