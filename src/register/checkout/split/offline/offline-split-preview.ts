import type { ChargeInput, ChargeResult, Order, PosData, SplitBills, SplitRequest } from '../../../../shared/records';
import { chargeRules, refuseAdjustedBill, refuseOtherMembers, refusePromotions } from './bill-conditions';
import { checkedRequest } from './checked-request';
import { destinationOf } from './destination';
import { soldLines } from './sold-lines';
import { splitBills } from './split-bills';
import { billPricing, refuseOtherTotals } from './split-prices';
import { refuseIf, strictNumber } from './strict-values';

/** The saved request. */
export type SplitBody = Partial<SplitRequest>;

export interface SplitPreviewOptions {
  /** The charge engine's. */
  calculate: ((input: ChargeInput) => ChargeResult) | undefined;
  canSplit?: boolean;
  canReadFees?: boolean;
  canReadPromotions?: boolean;
  /** The lines may have been made on the device. */
  allowLocalIds?: boolean;
  capturedAt: number;
  mutationId: string;
  /** Ids of the new bill and of its lines, below 0. */
  localId: number;
  localLineId?: (index: number) => number;
}

/**
 * Both bills after a split, made on the device while the service can't be asked. It fails where the device can't be
 * certain to come to the service's prices; nothing that it is given changes.
 */
export function offlinePreview(
  order: Order | undefined,
  data: PosData,
  body: SplitBody,
  options: SplitPreviewOptions,
): SplitBills {
  if (!order) throw new Error('Refresh this order before splitting the bill.');
  const { calculate, capturedAt, localId } = options;
  refuseIf(!calculate || options.canReadFees === false);
  refuseIf(![data.fees, data.salesTypes, data.itemFees?.data].every(Array.isArray));
  const rules = chargeRules(data);
  if (Number(body.expected_update_time) !== Number(order.update_time))
    throw new Error('This order changed on another screen. Refresh it before splitting.');
  refuseAdjustedBill(order);
  refusePromotions(order, data, options);
  refuseOtherMembers(order, body);

  const destination = destinationOf(order, data, body);
  const request = checkedRequest(order, data, body, destination, options);
  const moved = new Map(request.lines.map(({ id, quantity }) => [id, quantity]));
  const sold = soldLines(order, data, destination, moved, options);
  const excludedFees = (order.checkout_adjustments?.excluded_fee_ids ?? []).map(Number);
  const price = billPricing({ calculate: calculate!, data, rules, sold, excludedFees });

  const deliveryFee = order.channel === 'delivery' ? strictNumber(order.delivery?.delivery_fee) : 0;
  refuseIf(deliveryFee < 0);
  refuseOtherTotals(order, price(order.lines, destination.sourceType, deliveryFee));
  refuseIf(!Number.isSafeInteger(localId) || localId >= 0 || !(Number.isFinite(capturedAt) && capturedAt > 0));
  return splitBills({
    order,
    request: { ...request, notes: body.notes ?? '' },
    destination,
    moved,
    deliveryFee,
    price,
    options,
  });
}
