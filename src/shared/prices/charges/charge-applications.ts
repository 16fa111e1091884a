import { sum } from '../../money/money';
import type { ChargeFee, ChargeLine, SalesRules } from '../../records';

/** One way in which a fee applies: to the whole order, or to the lines that carry it. */
export interface ChargeApplication {
  fee: ChargeFee;
  bound: boolean;
  /** For each line of the order, whether it is covered. */
  covers: boolean[];
  /** For each line, its amount and units; nothing where it isn't covered. */
  amounts: number[];
  units: number[];
  /** What the covered lines cost. */
  base: number;
}

/** All ways in which the fees apply, taxes last: they also tax service charges. */
export function chargeApplications(fees: ChargeFee[], lines: ChargeLine[], rules: SalesRules): ChargeApplication[] {
  const charged = fees.filter(fee => isCharged(fee, rules));
  return [...charged.filter(fee => !isTax(fee)), ...charged.filter(isTax)]
    .flatMap(fee => waysToApply(fee).map(bound => application(fee, bound, lines)))
    .filter(({ covers }) => covers.includes(true));
}

export function isTax(fee: ChargeFee): boolean {
  return fee.fee_type === 'tax';
}

function isCharged(fee: ChargeFee, rules: SalesRules): boolean {
  return !fee.unselected && (isTax(fee) ? rules.tax_enabled : rules.extra_fee_enabled) !== false;
}

/** Bound or not. A switched-off fee still applies to the lines that carry it; a switched-off tax never applies. */
function waysToApply(fee: ChargeFee): boolean[] {
  const enabled = fee.enabled !== false && fee.enabled !== 0;
  const carried = Boolean(fee.item_ids?.length || fee.combo_ids?.length);
  if (!isTax(fee)) return [...(enabled ? [false] : []), ...(carried ? [true] : [])];
  if (!enabled) return [];
  if (fee.is_global) return [false];
  return carried ? [true] : [];
}

function application(fee: ChargeFee, bound: boolean, lines: ChargeLine[]): ChargeApplication {
  const taxableOnly = isTax(fee) || (!bound && fee.apply_scope === 'taxable_items');
  const covers = lines.map(line => (!bound || carries(fee, line)) && (!taxableOnly || line.taxable !== false));
  const amounts = lines.map((line, index) => (covers[index] ? line.amount : 0));
  const units = lines.map((line, index) => (covers[index] ? line.quantity : 0));
  return { fee, bound, covers, amounts, units, base: sum(amounts) };
}

function carries(fee: ChargeFee, line: ChargeLine): boolean {
  const combo = Number(line.combo_id);
  return Boolean(combo ? fee.combo_ids?.includes(combo) : fee.item_ids?.includes(Number(line.item_id)));
}
