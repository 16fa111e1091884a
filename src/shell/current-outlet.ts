import type { BusinessType, Company, Store } from '../shared/records';
import { sameId } from '../shared/row-by-id';
import { DEFAULT_TIME_ZONE, isTimeZone } from '../shared/time/wall-clock';
import { keepRows, keptRows } from './kept-rows';
import { state } from './state';

const PAGE_OUTLET = 'kuvo.page-outlet.v1';

/** The tabs of a browser share one session, and the outlet that it has: each page remembers its own for its next start. */
export function rememberOutlet(): void {
  keepRows(PAGE_OUTLET, state.storeId ? [state.boot!.user.id, state.storeId] : []);
}

/** Where this person worked on this page before it was loaded anew. */
export function rememberedOutlet(): number | undefined {
  const [user, outlet] = keptRows<number>(PAGE_OUTLET);
  return user === state.boot!.user.id ? outlet : undefined;
}

/** A new sign-in begins in the outlet that is chosen for it. */
export function forgetOutlet(): void {
  keepRows(PAGE_OUTLET, []);
}

export function currentStore(): Store | undefined {
  if (state.storeId === null) return undefined;
  return state.boot?.stores.find(store => sameId(store.id, state.storeId));
}

/** Staff of the platform have no company of their own: theirs is that of the outlet in which they work. */
export function currentCompany(store = currentStore()): Company | undefined {
  const { company, companies } = state.boot ?? {};
  return company ?? companies?.find(({ id }) => sameId(id, store?.company_id));
}

/** An outlet whose zone was mistyped still sells. */
export function currentTimeZone(): string {
  const { timezone } = currentStore() ?? {};
  return timezone && isTimeZone(timezone) ? timezone : DEFAULT_TIME_ZONE;
}

export function currentBusinessType(): BusinessType {
  return currentStore()?.business_type || currentCompany()?.business_type || 'fnb';
}

/** Takes a saved outlet over into the session's list. */
export function syncStoreRecord(saved: Store | null | undefined): void {
  const boot = state.boot;
  if (!saved || !boot?.stores) return;
  const known = boot.stores.find(store => sameId(store.id, saved.id));
  if (known) Object.assign(known, saved);
  else {
    const { brand_name = '', business_type = 'fnb' } = currentCompany(saved) ?? {};
    boot.stores.push({ ...saved, brand_name, business_type });
  }
}
