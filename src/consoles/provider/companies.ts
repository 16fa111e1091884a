import type { Store } from '../../shared/records';
import { type ProviderCompany, state } from './console-state';
import { titleCase } from './provider-helpers';

/** What a client company is called, what it does and how it stands. */

export function companyName({ brand_name, legal_name }: ProviderCompany): string {
  return brand_name || legal_name;
}

export function companyStores({ id }: Pick<ProviderCompany, 'id'>): Store[] {
  return state.stores.filter(({ company_id }) => Number(company_id) === Number(id));
}

export function businessFormat(type: string | null | undefined): string {
  const format = (type ?? '').toLowerCase();
  if (/food|beverage|^f&b$|^fnb$/.test(format)) return 'F&B';
  if (format.includes('retail')) return 'Retail';
  if (format.includes('service')) return 'Services';
  return titleCase(type) || 'Other';
}

export type CompanyState = 'suspended' | 'shutdown' | 'active';

export function companyState({ status }: ProviderCompany): CompanyState {
  return status === 'suspended' || status === 'shutdown' ? status : 'active';
}

export const STATE_LABELS: Record<CompanyState, string> = {
  suspended: 'Suspended',
  shutdown: 'Shut down',
  active: 'Active',
};
