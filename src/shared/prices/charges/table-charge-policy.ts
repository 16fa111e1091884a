/*
 * Picks the fee rows for one ticket: the given rows as they are, or their tax and tip rows
 * followed by a single surcharge row.
 */
import { readAmount } from '../../money/money';
import type { Channel, ChargeFee, Table } from '../../records';

type Surcharge = Pick<Table, 'surcharge_enabled' | 'surcharge_calculation' | 'surcharge_value'>;

/** A table's surcharge takes the place of all service and other fees of its dine-in tickets. */
export function tableFees(rows: ChargeFee[], table?: Surcharge | null, channel: Channel = 'dine_in'): ChargeFee[] {
  // The caller's own array comes back here, a new one below, so changing the result in place may
  // change the caller's rows.
  if (channel !== 'dine_in' || !table?.surcharge_enabled) return rows;
  const surcharge: ChargeFee = {
    id: null,
    name: 'Table surcharge',
    fee_type: 'service',
    calculation: table.surcharge_calculation ?? 'fixed',
    value: readAmount(table.surcharge_value),
    enabled: 1,
    is_global: 1,
    apply_scope: 'order',
    item_ids: [],
    combo_ids: [],
  };
  return [...rows.filter(fee => fee.fee_type === 'tax' || fee.fee_type === 'tip'), surcharge];
}
