import { type Amount, readAmount, sum } from '../../../shared/money/money';
import type { AppliedFee, PosData } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { extendedOrder } from '../ticket-state';

/** A fixed charge comes once a bill: lines that are added to one bring no more than is left of it. */
export function withoutBillCharges(data: PosData): PosData {
  const charged = (extendedOrder()?.fees ?? []).filter(isFixedCharge);
  if (!charged.length) return data;
  const left = (value: Amount, isOf: (fee: AppliedFee) => boolean) =>
    Math.max(0, readAmount(value) - sum(charged.filter(isOf).map(({ amount }) => Number(amount))));
  return {
    ...data,
    fees: data.fees.map(fee =>
      fee.calculation === 'fixed' ? { ...fee, value: left(fee.value, ({ fee_id }) => sameId(fee_id, fee.id)) } : fee,
    ),
    tables: data.tables.map(table =>
      table.surcharge_calculation !== 'percentage' && sameId(table.id, state.cartMeta.table_id)
        ? { ...table, surcharge_value: left(table.surcharge_value, isTableSurcharge) }
        : table,
    ),
  };
}

function isFixedCharge({ calculation, fee_type, item_bound }: AppliedFee): boolean {
  return calculation === 'fixed' && fee_type !== 'tax' && !item_bound;
}

function isTableSurcharge({ fee_id, fee_type }: AppliedFee): boolean {
  return !fee_id && fee_type === 'service';
}
