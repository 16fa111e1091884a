/*
 * Answers the questions the views share about a company: its name, its outlets, its format and its
 * state. All is worked out from the loaded records, and only the grouping of outlets is kept
 * between calls.
 */
import type { Store } from '../../shared/records';
import type { ProviderCompany } from '../../shared/requests/service/consoles/provider';
import { state } from './console-state';
import { titleCase } from './provider-helpers';

/** What a client company is called, what it does and how it stands. */

export function companyName({ brand_name, legal_name }: ProviderCompany): string {
  return brand_name || legal_name;
}

let sorted = { stores: [] as Store[], byCompany: new Map<number, Store[]>() };

/** Sorted once for each session: a search asks for every company. */
export function companyStores({ id }: Pick<ProviderCompany, 'id'>): Store[] {
  // Compares the array itself, not its content: the groups are rebuilt when state.stores is
  // replaced, but not when an outlet is pushed into it.
  if (sorted.stores !== state.stores) {
    sorted = { stores: state.stores, byCompany: new Map() };
    for (const store of state.stores) {
      const company = Number(store.company_id);
      sorted.byCompany.set(company, [...(sorted.byCompany.get(company) ?? []), store]);
    }
  }
  return sorted.byCompany.get(Number(id)) ?? [];
}

export function businessFormat(type: string | null | undefined): string {
  const format = (type ?? '').toLowerCase();
  // The first match wins, so "food_retail" is F&B. The short forms must be the whole text.
  if (/food|beverage|^f&b$|^fnb$/.test(format)) return 'F&B';
  if (format.includes('retail')) return 'Retail';
  if (format.includes('service')) return 'Services';
  return titleCase(type) || 'Other';
}

export type CompanyState = 'suspended' | 'shutdown' | 'active';

export function companyState({ status }: ProviderCompany): CompanyState {
  // A missing or unknown status counts as active.
  return status === 'suspended' || status === 'shutdown' ? status : 'active';
}

export const STATE_LABELS: Record<CompanyState, string> = {
  suspended: 'Suspended',
  shutdown: 'Shut down',
  active: 'Active',
};
