import type { ChargeFee, Fee, PosData, SalesType } from '../../records';
import { sameId } from '../../row-by-id';

/** What binds fees to what is sold, and to how. */
export type FeeBindings = Pick<PosData, 'itemFees'> & Partial<Pick<PosData, 'combos' | 'salesTypes'>>;

/** Fees as the charge engine takes them, for bills of the sales type with these `fee_ids`. Taxes ask no sales type. */
export function chargeFees(
  fees: Fee[],
  { itemFees, combos = [], salesTypes = [] }: FeeBindings,
  selected: number[],
): ChargeFee[] {
  const itemIds = new Map<number, number[]>(fees.map(({ id }) => [Number(id), []]));
  for (const { fee_id, item_id, delete_time } of itemFees.data)
    if (!delete_time) itemIds.get(Number(fee_id))?.push(Number(item_id));
  return fees.map(fee => {
    const chosenByType = fee.fee_type !== 'tax';
    return {
      ...fee,
      item_ids: itemIds.get(Number(fee.id))!,
      combo_ids: combos.filter(({ fee_ids = [] }) => names(fee_ids, fee)).map(({ id }) => Number(id)),
      selected_by_sales_type: chosenByType && names(selected, fee),
      unselected: chosenByType && !names(selected, fee) && typesWithFee(salesTypes, fee).length > 0,
    };
  });
}

/** The sales types that a fee is attached to. If there are any, it is charged at no others, even while they are off. */
export function typesWithFee(salesTypes: readonly SalesType[], fee: Pick<Fee, 'id'>): SalesType[] {
  return salesTypes.filter(type => !type.delete_time && names(type.fee_ids ?? [], fee));
}

function names(ids: number[], { id }: Pick<Fee, 'id'>): boolean {
  return ids.some(other => sameId(other, id));
}
