import type { CashierProfile, Channel, PosData } from '../../shared/records';
import { page, state } from '../../shell/state';
import type { Drawing } from './drawing';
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

/** Somebody went back to the menu, or loaded the page again there, and sees it in a moment. */
let isMenuAgain = false;

/** Another view opens. The browser keeps with an address that the menu was there. */
export function noteMenuVisit(): void {
  const { menu: wasThere } = (history.state ?? {}) as { menu?: boolean };
  // The register's own button gives the page a new address.
  const isRefreshed = page.routeRequest === 1 && new URLSearchParams(location.search).has('_pos_refresh');
  const isMenu = state.posView === 'catalog';
  isMenuAgain = isMenu && (!!wasThere || isRefreshed);
  if (isMenu && !wasThere) history.replaceState({ ...history.state, menu: true }, '');
}

/**
 * Whoever had a ticket in hand when the menu was there before may have none now: where guests have tables, it would sell to some
 * who have none. Counter service does that anyway.
 */
export function hasLostItsTable({ view, background }: Pick<Drawing, 'view' | 'background'>, data: PosData): boolean {
  if (!isMenuAgain || view !== 'catalog' || background) return false;
  isMenuAgain = false;
  const { cart, cartMeta, editingOrderId } = state;
  const isForNobody = !cart.length && !editingOrderId && cartMeta.channel === 'dine_in' && !cartMeta.table_id;
  return isForNobody && resolvedView('sale', data) === 'tables';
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
