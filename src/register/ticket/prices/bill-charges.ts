import { isOff } from '../../../shared/flags';
import { type Amount, readAmount, sum } from '../../../shared/money/money';
import { isOncePerBill } from '../../../shared/prices/charges/once-per-bill';
import type { AppliedFee, Fee, PosData } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { extendedOrder } from '../ticket-state';

/** A fixed charge comes once a bill: lines that are added to one bring no more than is left of it. */
export function withoutBillCharges(data: PosData): PosData {
  const charged = (extendedOrder()?.fees ?? []).filter(({ calculation }) => calculation === 'fixed');
  if (!charged.length) return data;
  return {
    ...data,
    fees: data.fees.map(fee => feeLeft(fee, charged)),
    tables: data.tables.map(table =>
      table.surcharge_calculation !== 'percentage' && sameId(table.id, state.cartMeta.table_id)
        ? { ...table, surcharge_value: left(table.surcharge_value, charged.filter(isTableSurcharge)) }
        : table,
    ),
  };
}

/** Dishes that it is bound to bring it again all the same, as they do when it is off for the others. */
function feeLeft(fee: Fee, charged: AppliedFee[]): Fee {
  const rows = charged.filter(({ fee_id }) => sameId(fee_id, fee.id));
  if (!rows.length || isOff(fee.enabled) || !isOncePerBill(fee)) return fee;
  const value = rows.some(({ item_bound }) => item_bound) ? 0 : left(fee.value, rows);
  return value ? { ...fee, value } : { ...fee, enabled: 0 };
}

function left(value: Amount, charged: AppliedFee[]): number {
  return Math.max(0, readAmount(value) - sum(charged.map(({ amount }) => Number(amount))));
}

function isTableSurcharge({ fee_id, fee_type }: AppliedFee): boolean {
  return !fee_id && fee_type === 'service';
}
