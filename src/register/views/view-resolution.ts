import type { CashierProfile, Channel, PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { cashierUsesOrderCards } from './order-cards';

type Tables = Pick<PosData, 'tables'> | null | undefined;

/** Whether a view shows the catalog: counter service begins its sales there. */
export function isPosCatalogView(
  view: string,
  profile: CashierProfile | null | undefined,
  data: Tables,
  channel?: Channel,
): boolean {
  if (view !== 'sale') return view === 'catalog';
  const { business_model, quick_order } = profile?.behavior ?? {};
  return !cashierUsesOrderCards(data, channel) && (business_model === 'quick_service' || quick_order === true);
}

/** The view that an address leads to at this outlet, once its data is known. */
export function resolvedView(view: string, data: PosData): string {
  if (view !== 'sale' && view !== 'tables') return view;
  if (cashierUsesOrderCards(data)) return 'sale';
  return isPosCatalogView(view, data.cashierProfile, data) ? 'catalog' : 'tables';
}

/** Whether the floor will do without the catalog: nothing on it is being sold, changed or paid. */
export function posFloorScreenEligible(profile: CashierProfile | null | undefined, data: Tables): boolean {
  const { route, posView, offlineMode, cart } = state;
  const showsFloor =
    route === 'pos' && ['sale', 'tables'].includes(posView) && !isPosCatalogView(posView, profile, data);
  const { editingOrderId, cashierTableOrder, cashierTableEdit, cashierTableOperations } = state;
  const busy = editingOrderId || cashierTableOrder || cashierTableEdit || cashierTableOperations;
  return showsFloor && !offlineMode.active && !cart.length && !busy && !state.submittingOrder && !state.checkoutOpening;
}
