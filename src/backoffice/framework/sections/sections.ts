/*
 * Decides which lists the catalogue, customer and team sections offer as tabs, and which one of
 * them is open. The rows are fixed arrays, except that the label of the items is asked for at the
 * call and an operator gets more tabs in the team section. The open tab is kept per section in
 * `state.activeTab`, which `openTab` both reads and writes.
 */
import { isOperator } from '../../../shell/navigation/store-title';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { catalogTerms } from '../../../shell/texts/business-texts';
import { type CatalogTab, catalogLists } from './catalog/catalog-tabs';

export type Section = 'catalog' | 'customers' | 'team';

/** One list of a section: the kind of its records, and what people call them. */
export interface SectionTab {
  key: string;
  label: string;
}

export function sectionTabs(section: Section): SectionTab[] {
  if (section === 'catalog') return [{ key: 'items', label: catalogTerms().itemsLabel }, ...CATALOG];
  if (section === 'customers') return CUSTOMERS;
  return isOperator(state.boot?.user) ? [CLIENTS, ...TEAM, PROVIDER_ADMINS] : TEAM;
}

/** The tab that was open last, else the first one that this person may see. */
export function openTab(section: Section): string {
  const tabs = sectionTabs(section);
  // Rights are looked up for the catalogue's keys alone; tabs of the other sections pass here
  // without a check.
  const isTheirs = ({ key }: SectionTab) => section !== 'catalog' || can(catalogLists[key as CatalogTab].right);
  // A remembered key counts while the section still lists it: `companies`, kept from an operator,
  // isn't found for others, who get `users`. With no right to any catalogue list the first tab
  // opens all the same, so there is a key to return.
  const { key } = tabs.find(tab => tab.key === state.activeTab[section]) ?? tabs.find(isTheirs) ?? tabs[0]!;
  state.activeTab[section] = key;
  return key;
}

const CATALOG: SectionTab[] = [
  { key: 'categories', label: 'Categories' },
  { key: 'variants', label: 'Variants' },
  { key: 'combos', label: 'Combos' },
  { key: 'toppings', label: 'Toppings' },
  { key: 'ingredients', label: 'Ingredients' },
  { key: 'units', label: 'Units' },
  { key: 'fees', label: 'Fees & tax' },
];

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

const CLIENTS = { key: 'companies', label: 'Companies' };
const PROVIDER_ADMINS = { key: 'provider-users', label: 'Provider admins' };
