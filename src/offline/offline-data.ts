import type { Order, PosData } from '../shared/records';
import { sameId } from '../shared/row-by-id';
import { state } from '../shell/state';

/** The register data in use: what the register loaded, else the saved copy's. */
export function offlineData(): PosData | undefined {
  return state.posData ?? state.offlineMode.snapshot?.posData;
}

/** An order of the register data in use, completed so that screens can show it. */
export function offlineFindOrder(id: number | string): Order | undefined {
  return normalizeOfflineOrder(offlineData()?.orders?.find(order => sameId(order.id, id)));
}

/** Fills in place what a saved order may lack. */
export function normalizeOfflineOrder(order: Order | undefined): Order | undefined {
  if (!order) return undefined;
  if (order.member_id) nameMember(order);
  for (const list of ['lines', 'payments', 'fees', 'promotions', 'operation_reasons', 'guests'] as const)
    if (!Array.isArray(order[list])) order[list] = [];
  order.included_tax_total ??= includedTax(order);
  return order;
}

function nameMember(order: Order): void {
  const member = offlineData()?.members?.find(({ id }) => sameId(id, order.member_id));
  const card = member?.member_cards?.find(({ id }) => sameId(id, order.member_card_account_id));
  order.member_name ||= member?.name || '';
  order.member_number ||=
    order.member_card_number ||
    card?.card_number ||
    member?.member_number ||
    member?.public_id ||
    order.member_public_id ||
    '';
}

/** Tax that the prices already held: what the amounts come to beyond the total. */
function includedTax(order: Order): number {
  const amounts = [order.subtotal, order.fee_total, order.tax_total, order.tip_total, order.rounding_adjustment];
  const charged = amounts.reduce<number>((sum, amount) => sum + Number(amount || 0), 0);
  const beyond = charged - Number(order.discount_total || 0) - Number(order.grand_total || 0);
  const tax = Number(order.tax_total || 0);
  return Math.round(Math.min(Math.max(beyond, 0), tax) * 100) / 100;
}
