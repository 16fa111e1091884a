/*
 * Rebuilds what the charge engine needs for a placed bill from the data saved on the device. The
 * bill is first read with promotions as one sum that lowers all charges alike. If a promotion
 * turns out to belong to single lines, `withShares` finds each line's part and the preview is made
 * again with those parts inside the line discounts. Missing fee or tax settings stop it with an
 * error that asks to reconnect, so that no bill is charged from incomplete data.
 */
import { money, spread, sum } from '../../shared/money/money';
import { applyPromotions, countsUnits, repeatsMinimum } from '../../shared/prices/applied-promotions';
import { chargeFees } from '../../shared/prices/charges/charge-fees';
import { defaultFeeUpdate } from '../../shared/prices/charges/default-fee-update';
import { tableFees } from '../../shared/prices/charges/table-charge-policy';
import { lineAmount } from '../../shared/prices/line-amount';
import { isTaxed } from '../../shared/prices/line-tax';
import type { ChargeLine, ChargePreview, Order, OrderLine, PosData } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { rowById, sameId } from '../../shared/row-by-id';
import { offlineData } from '../offline-data';

/** What the outlet's saved fee settings make of a placed bill, for the charge engine. */
export function offlineCheckoutChargePreview(order: Order, data: PosData | undefined = offlineData()): ChargePreview {
  if (!data || !hasFeeSettings(data))
    throw notSaved('Reconnect once to download the outlet fee settings before checkout.');
  // Also serves as a test: for a promotion that is no longer saved, `hasPromotionOfLines` compares
  // the bill with this version.
  const alike = previewOf(order, data, false);
  return hasPromotionOfLines(order, data, alike) ? previewOf(withShares(order, data), data, true) : alike;
}

/**
 * `isOfLines` decides where promotions count: in the discount of each line, with
 * `promotionDiscount` at 0, or only in that sum. The two must change together, or promotions would
 * count twice or not at all.
 */
function previewOf(order: Order, data: PosData, isOfLines: boolean): ChargePreview {
  const salesType = data.salesTypes?.find(({ id }) => sameId(id, order.sales_type_id));
  const table = data.tables?.find(({ id }) => sameId(id, order.table_id));
  // A switched-off tax is dropped here, while other fees that are off still go on to `chargeFees`.
  const charged = data.fees.filter(fee => !fee.delete_time && (fee.fee_type !== 'tax' || fee.enabled));
  const fees = chargeFees(charged, data, salesType?.fee_ids ?? []);
  const { rounding_rule: rule } = salesType ?? {};
  return {
    lines: order.lines.map(line => chargeLine(data, line, isOfLines)),
    fees: tableFees(fees, table, order.channel),
    rules: data.salesSettings!.rules,
    subtotal: order.subtotal,
    net: Math.max(0, Number(order.subtotal || 0) - Number(order.discount_total || 0)),
    promotionDiscount: isOfLines
      ? 0
      : sum((order.promotions ?? []).map(({ discount_amount }) => Number(discount_amount || 0))),
    deliveryFee: Number(order.delivery?.delivery_fee || 0),
    manualTip: Number(order.manual_tip_total || 0),
    roundingEnabled: !!salesType?.rounding_enabled,
    ...(rule && { roundingRule: rule }),
  };
}

/** Free units and repeated thresholds belong to the lines that got them; other offers lower all charges alike. */
function hasPromotionOfLines(order: Order, { offlineViews }: PosData, alike: ChargePreview): boolean {
  // Rows may name the promotion by `promotion_id` or, as in quotes made on the device, only by
  // `id`.
  const applied = (order.promotions ?? []).map(({ promotion_id, id }) =>
    rowById(offlineViews?.promotions, promotion_id ?? id),
  );
  // Of one that the outlet has deleted since, the bill's own charges tell.
  if (applied.includes(undefined)) return !!defaultFeeUpdate(order, alike);
  // None is undefined here, as the line above has returned for those.
  return applied.some(promotion => countsUnits(promotion!) || repeatsMinimum(promotion!));
}

/** The service tells what an offer takes off a bill, but not off which of its lines. */
function withShares(order: Order, { offlineViews }: PosData): Order {
  // Bills quoted on the device bring their shares along, even if some are zero; those are used as
  // they are.
  if (order.lines.some(({ promotion_discount_amount }) => promotion_discount_amount !== undefined)) return order;
  // New line objects, so that adding up the shares below doesn't change the caller's order.
  const lines = order.lines.map(line => {
    const base = lineAmount(line);
    return { ...line, base, discount: Number(line.discount_amount || 0), promotion_discount_amount: 0 };
  });
  // Other discounts are left unmentioned and each promotion counts as earned below: the bill
  // already has it, and only its spread over the lines is in question.
  const bill = { lines, subtotal: order.subtotal, discounted: 0, hasOtherDiscounts: false };
  for (const { promotion_id, id, discount_amount } of order.promotions) {
    const promotion = rowById(offlineViews?.promotions, promotion_id ?? id);
    const [given] = promotion ? applyPromotions([promotion], bill, () => true) : [];
    // When the promotion is gone or gives nothing now, each line's part follows what it costs
    // after its own discounts.
    const shares = given?.shares ?? lines.map(({ base, discount }) => base - discount);
    const cents = shares.map(share => Math.round(share * 100));
    // The shares are only weights. What is spread is the amount on the bill, so the parts add up
    // to it even if the offer's value has changed since: 3,000 over weights of 2 to 1 gives 2,000
    // and 1,000.
    spread(discount_amount, cents).forEach((share, index) => {
      lines[index]!.promotion_discount_amount += share;
    });
  }
  return { ...order, lines };
}

function hasFeeSettings({ fees, items, itemFees, salesSettings }: PosData): boolean {
  // Empty lists will do, as an outlet may have no fees; a list that is missing means that it was
  // not downloaded.
  return [fees, items, itemFees?.data].every(Array.isArray) && !!salesSettings?.rules;
}

function chargeLine({ items, catalogComplete }: PosData, line: OrderLine, withPromotions: boolean): ChargeLine {
  const { combo_id = null, is_custom, quantity, discount_amount, promotion_discount_amount } = line;
  // Custom lines and combos have no menu item to look up. They are taxed and passed on without an
  // item id.
  const onMenu = !is_custom && !combo_id;
  // An item that is found but lacks its tax mode stops the preview. One that isn't found does so
  // only when the catalog is known to be incomplete; otherwise the line is charged without it.
  const item = onMenu ? items.find(({ id }) => sameId(id, line.item_id)) : undefined;
  // What the office has deleted since is still to be paid.
  if (onMenu && (item ? !('tax_mode' in item) : catalogComplete === false))
    throw notSaved('Reconnect to download the item tax settings before checkout.');
  return {
    item_id: onMenu ? (line.item_id ?? null) : null,
    combo_id,
    amount: lineAmount(line),
    discount: money(Number(discount_amount || 0) + (withPromotions ? Number(promotion_discount_amount || 0) : 0)),
    quantity,
    taxable: !onMenu || isTaxed(line, item),
  };
}

function notSaved(message: string): CodedError {
  return new CodedError('OFFLINE_DATA_NOT_CACHED', message);
}
