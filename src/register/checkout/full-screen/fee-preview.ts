import { money, sum } from '../../../shared/money/money';
import { calculate as chargesOf } from '../../../shared/prices/charges/charge-engine';
import { reconcileAfterChargeDiscount } from '../../../shared/prices/charges/reconcile-discounts';
import { roundingAdjustment } from '../../../shared/prices/charges/rounding-rule';
import type {
  AppliedFee,
  ChargeFee,
  ChargeInput,
  ChargeResult,
  CheckoutOptions,
  CustomFee,
  Order,
} from '../../../shared/records';

export interface FeePreview {
  /** Null where only the service can tell. */
  total: number | null;
  charges: AppliedFee[];
}

type Calculate = (input: ChargeInput) => ChargeResult;

/** What the bill would come to with these fees. */
export function feePreview(
  order: Order,
  { preview }: CheckoutOptions,
  enabled: ReadonlySet<number>,
  customFees: readonly Omit<CustomFee, 'key'>[],
  calculate: Calculate = chargesOf,
): FeePreview {
  if (!preview) return { total: order.grand_total, charges: order.fees ?? [] };
  const offered = preview.fees.filter(fee => (fee.id === null ? isTableSurcharge(fee) : enabled.has(Number(fee.id))));
  try {
    const charges = calculate({ ...preview, fees: [...offered, ...customFees.map(asRule)] });
    const { taxAddedTotal, feeTotal, tipTotal, appliedFees } = charges;
    const { lines, deliveryFee, manualTip, roundingEnabled, roundingRule } = preview;
    const extras = [taxAddedTotal, feeTotal, tipTotal, deliveryFee, manualTip];
    // Discounts that also cover charges shrink with them.
    const net = reconcileAfterChargeDiscount(order, { lines, charges, deliveryFee, manualTip })?.net ?? preview.net;
    const total = money(net + sum(extras.map(Number).filter(Number.isFinite)));
    const rounding = roundingAdjustment(total, roundingEnabled, roundingRule);
    return { total: money(total + rounding), charges: appliedFees };
  } catch {
    return { total: null, charges: [] };
  }
}

/** The one charge without an id that isn't the cashier's own: it comes with the table and can't be waived. */
function isTableSurcharge({ fee_type }: ChargeFee): boolean {
  return fee_type === 'service';
}

function asRule({ name, calculation, value }: Omit<CustomFee, 'key'>): ChargeFee {
  return { id: null, name, fee_type: 'other', calculation, value, is_global: true, apply_scope: 'order' };
}
