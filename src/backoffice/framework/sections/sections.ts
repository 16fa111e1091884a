import { isOperator } from '../../../shell/navigation/store-title';
import { state } from '../../../shell/state';

export type Section = 'customers' | 'team';

/** One list of a section: the kind of its records, and what people call them. */
export interface SectionTab {
  key: string;
  label: string;
}

export function sectionTabs(section: Section): SectionTab[] {
  if (section === 'customers') return CUSTOMERS;
  return isOperator(state.boot?.user) ? [...TEAM, PROVIDER_ADMINS] : TEAM;
}

const CUSTOMERS: SectionTab[] = [
  { key: 'members', label: 'Members' },
  { key: 'member-levels', label: 'Loyalty tiers' },
  { key: 'promotions', label: 'Promotions' },
  { key: 'vouchers', label: 'Vouchers' },
];

const TEAM: SectionTab[] = [
  { key: 'users', label: 'Company users' },
  { key: 'shifts', label: 'Shifts' },
  { key: 'stores', label: 'Stores' },
];

const PROVIDER_ADMINS = { key: 'provider-users', label: 'Provider admins' };
