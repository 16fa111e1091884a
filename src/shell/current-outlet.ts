import type { BusinessType, Store } from '../shared/records';
import { DEFAULT_TIME_ZONE } from '../shared/wall-clock';
import { state } from './state';

export function currentStore(): Store | undefined {
  if (state.storeId === null) return undefined;
  return state.boot?.stores.find(store => Number(store.id) === Number(state.storeId));
}

export function currentTimeZone(): string {
  return currentStore()?.timezone || DEFAULT_TIME_ZONE;
}

export function currentBusinessType(): BusinessType {
  return currentStore()?.business_type || state.boot?.company.business_type || 'fnb';
}

/** Takes a saved outlet over into the session's list. */
export function syncStoreRecord(saved: Store | null | undefined): void {
  const boot = state.boot;
  if (!saved || !boot?.stores) return;
  const known = boot.stores.find(store => Number(store.id) === Number(saved.id));
  if (known) Object.assign(known, saved);
  else {
    const { brand_name = '', business_type = 'fnb' } = boot.company;
    boot.stores.push({ ...saved, brand_name, business_type });
  }
}
