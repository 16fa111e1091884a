import { isMenu } from '../../../shared/prices/multi-menu';
import type { PosData, SalesType } from '../../../shared/records';
import { state } from '../../../shell/state';
import { salesTypeRows } from './ticket-sales-type';

/** The ticket's menu can't be sold from now; the ticket keeps it and its prices until another is chosen. */
export function posSelectedMenuUnavailable(
  data: Pick<PosData, 'salesTypes'> | null | undefined = state.posData,
): boolean {
  const selected = Number(state.cartMeta.sales_type_id);
  if (!selected || !data?.salesTypes) return false;
  const isSelected = ({ id }: SalesType) => Number(id) === selected;
  const menu = data.salesTypes.find(isSelected);
  if (!menu) return state.cart.length > 0;
  return isMenu(menu) && !salesTypeRows(data).some(isSelected);
}
