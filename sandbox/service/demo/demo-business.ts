import type { Member } from '../../../src/shared/records';
import { library } from '../outlet-defaults';
import { catalogOf, sharedVariants, toppingCategoriesOf } from './catalog';
import { clientCompanies } from './client-companies';
import { floorOf } from './floor';
import { integrationKeys } from './integration-keys';
import { manyProducts } from './many-products';
import { bookshop, bookshopMember, cardLevels, cardTypes, membership, pointRules, tiers, topupPlans } from './members';
import { moreRows, type OutletStory } from './more-rows';
import { coupons, promotionsOf, vouchers } from './offers';
import { ordersOf } from './orders';
import { company, openingHours, outlets } from './outlets';
import { feesOf, itemFeesOf, salesTypesOf, seasonalPricesOf } from './pricing';
import { publicLibrary } from './public-library';
import { operationReasonsOf, paymentMethods, receiptProfileOf, registerProfileOf, salesRules } from './register';
import { roles, users } from './staff';
import { midnightBefore } from './tills';

/** What a sandbox starts with. Ids are numbers, as the service gives them, and unique within their list. */
export interface DemoBusiness {
  companies: Row[];
  /** Outlets; each names its `company_id`. */
  stores: Row[];
  users: DemoUser[];
  /** Roles that a company made itself; each with `company_id` and `permissions_json`. */
  roles: Row[];
  /** The rows behind `/api/resources/TYPE`, by that type, such as "items" or "item-fees". */
  resources: Record<string, Row[]>;
  /** Rows that other requests read, by a name of your own, such as "orders". */
  tables: Record<string, Row[]>;
}

export interface Row {
  id: number;
  /** None: the row belongs to the company. */
  store_id?: number | null;
  company_id?: number | null;
  [field: string]: unknown;
}

/** The password and the PIN are plain here and hashed before they are stored. */
export interface DemoUser extends Row {
  name: string;
  email: string;
  password: string;
  pos_pin?: string;
  role: string;
  /** Where the person works; none means every outlet of the company. */
  store_ids?: number[];
  /** The password is a temporary one and must be changed before anything else. */
  password_change_required?: boolean;
  /** The address isn't confirmed yet. */
  email_unverified?: boolean;
  /** The account already sells on a device of this outlet. */
  in_use_at_store_id?: number;
  /** Set for accounts that the start message should offer: what the account is for. */
  demo_title?: string;
}

interface DemoOptions {
  items?: number;
  now?: number;
  /** How long its outlets have been selling. */
  days?: number;
  /** Without it, a bill costs the same at any time of the day. */
  hasHappyHour?: boolean;
}

/** A café with two outlets; `items` adds so many products to the first one. Its orders lead up to `now`. */
export function demoBusiness({
  items = 0,
  now = Date.now(),
  days = 3,
  hasHappyHour = true,
}: DemoOptions = {}): DemoBusiness {
  const today = midnightBefore(now);
  const people = membership(now);
  const clients = clientCompanies(now);
  const business: DemoBusiness = {
    companies: [company, bookshop, ...clients.companies],
    stores: rows([...outlets, ...clients.stores]),
    users: [...users, ...clients.users],
    roles,
    resources: {
      members: [...people.members, bookshopMember],
      vouchers: vouchers(today),
      'integration-keys': integrationKeys(now),
    },
    tables: {
      'member-cards': inCompany(Object.values(cardTypes)),
      'member-card-levels': cardLevels,
      'member-levels': tiers,
      'member-topup-plans': topupPlans,
      'member-points-settings': [{ id: company.id, company_id: company.id, rules: pointRules }],
      'wallet-transactions': people.walletTransactions,
      'point-transactions': people.pointTransactions,
      coupons: rows(coupons(today, outlets[0]!)),
    },
  };
  const stories: OutletStory[] = [];
  for (const outlet of outlets) {
    const { resources, tables, story } = outletRecords(outlet, people.members, { now, days, hasHappyHour });
    if (outlet === outlets[0]) resources.items!.push(...rows(manyProducts(outlet, catalogOf(outlet), items)));
    append(business.resources, resources);
    append(business.tables, tables);
    stories.push(story);
  }
  const story = { now, outlets: stories, members: people.members, users };
  for (const more of moreRows) append(business.tables, more(story));
  return business;
}

type Lists = Record<string, Row[]>;

function outletRecords(
  outlet: (typeof outlets)[number],
  members: Member[],
  { now, days, hasHappyHour }: { now: number; days: number; hasHappyHour: boolean },
) {
  const today = midnightBefore(now);
  const catalog = catalogOf(outlet);
  const { tables, tableGroups } = floorOf(outlet, catalog);
  const fees = feesOf(outlet);
  const salesTypes = salesTypesOf(outlet, catalog);
  const offers = promotionsOf(outlet, catalog, today);
  const promotions = hasHappyHour ? offers : offers.map(offer => ({ ...offer, auto_apply: false }));
  const own = (records: { id: number }[]): Row[] => records.map(record => ({ ...record, store_id: outlet.id }));
  const settings = (record: object): Row[] => [{ ...record, id: outlet.id, store_id: outlet.id }];

  const resources: Lists = {
    categories: own(catalog.categories),
    items: own(catalog.items),
    options: own(catalog.options),
    variants: own(catalog.variants),
    toppings: own(catalog.toppings),
    'topping-categories': own(toppingCategoriesOf(outlet)),
    combos: own(catalog.combos),
    'item-barcodes': own(catalog.barcodes),
    'item-toppings': own(catalog.itemToppings),
    'item-fees': own(itemFeesOf(outlet, catalog)),
    fees: own(Object.values(fees)),
    tables: own(tables),
    'table-groups': own(tableGroups),
  };
  const orders = ordersOf(
    {
      outlet,
      catalog,
      fees,
      salesTypes,
      promotions,
      // A surcharge replaces the service charge, which these orders have.
      tables: tables.filter(table => !table.surcharge_enabled),
      members: members.filter(member => member.active && member.card_discount_type !== 'percentage'),
      staff: users.filter(user => user.role === 'staff' && user.pos_pin && user.store_ids?.includes(outlet.id)),
    },
    now,
    days,
  );
  const registerProfile = registerProfileOf(outlet, catalog);
  return {
    story: { outlet, catalog, orders, registerProfile },
    resources,
    tables: {
      'sales-types': own(salesTypes),
      'seasonal-prices': own(seasonalPricesOf(outlet, catalog, today)),
      'shared-variants': own(sharedVariants(outlet)),
      'operation-reasons': own(operationReasonsOf(outlet)),
      promotions: own(promotions),
      orders: own(orders),
      // one record an outlet
      'cashier-profiles': settings(registerProfile),
      'receipt-profiles': settings(receiptProfileOf(outlet)),
      'payment-methods': settings({ methods: paymentMethods }),
      'sales-settings': settings({ rules: salesRules }),
      'public-libraries': settings({ library: { ...library, ...publicLibrary } }),
      'opening-hours': settings({
        days: openingHours[outlet.id]!.map(([start, end], day) => ({ day, enabled: true, start, end })),
      }),
    },
  };
}

function append(all: Lists, more: Lists): void {
  for (const [name, list] of Object.entries(more)) all[name] = [...(all[name] ?? []), ...list];
}

const inCompany = (records: { id: number }[]): Row[] => records.map(record => ({ ...record, company_id: company.id }));

/** Records have no index signature of their own. */
const rows = (records: { id: number }[]): Row[] => records as Row[];
