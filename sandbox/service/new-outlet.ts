import { randomUUID } from 'node:crypto';
import type { BusinessType, Company, Store } from '../../src/shared/records';
import { DEFAULT_TIME_ZONE, isTimeZone } from '../../src/shared/time/wall-clock';
import type { Row } from './demo/demo-business';
import {
  deliveryRules,
  library,
  oneOffCategory,
  oneOffExpense,
  onlineRules,
  paymentMethods,
  receiptProfile,
  registerProfile,
  salesRules,
  salesTypes,
} from './outlet-defaults';
import type { Service } from './service';
import { ServiceError } from './service-error';
import type { Fields } from './store/records';

/** A company as it signs up. Guests know it by its brand. */
export function newCompany(legal_name: string, brand_name?: unknown, business_type: unknown = 'fnb') {
  return {
    brand_name: String(brand_name || legal_name),
    legal_name,
    business_type: business_type as BusinessType,
    inventory_scope: 'store' as const,
  };
}

/** What a new outlet is told by whoever opens it; the rest has a usual value. */
export type NewOutlet = Partial<Omit<Store, 'id'>> & { company_id: number; name: string } & Fields;

/** An outlet that can sell at once, but for its menu. Inside a transaction of the caller's, it comes with the rest. */
export function openOutlet(service: Service, outlet: NewOutlet): Store & Row {
  const { records } = service;
  return records.together(() => {
    const store = records.create('stores', {
      active: true,
      timezone: DEFAULT_TIME_ZONE,
      public_id: randomUUID(),
      ...outlet,
      // A form that was left alone says nothing in its fields.
      daily_closing_time: outlet.daily_closing_time || '00:00',
    }) as unknown as Store & Row;
    furnishOutlet(service, store);
    return store;
  });
}

/** How its registers sell, take money and print; what is there already stays. */
export function furnishOutlet({ records }: Service, store: Store & Row): void {
  const company = records.get<Company & Row>('companies', store.company_id);
  const settings: Record<string, object> = {
    'customer-menu-profiles': { profile: {} },
    'delivery-rules': { rules: deliveryRules },
    'online-outlets': { rules: onlineRules },
    'public-libraries': { library },
    'cashier-profiles': registerProfile(store.id, store.business_type ?? company?.business_type),
    'receipt-profiles': receiptProfile,
    'payment-methods': { methods: paymentMethods },
    'sales-settings': { rules: { ...salesRules, daily_closing_time: store.daily_closing_time || '00:00' } },
  };
  const place = { store_id: store.id, company_id: store.company_id };
  const owner = { id: store.id, ...place };
  for (const [type, record] of Object.entries(settings))
    if (!records.has(type, store.id)) records.change(type, { update_time: 0, ...owner }, { ...record });
  if (!records.count('expense-types', { store: store.id, where: { code: oneOffExpense.code } })) {
    const { id: category_id } = records.create('bookkeeping-categories', { ...oneOffCategory, ...place });
    records.create('expense-types', { ...oneOffExpense, ...place, category_id });
  }
  if (records.count('sales-types', { store: store.id })) return;
  for (const type of salesTypes) records.create('sales-types', { ...type, ...owner });
}

/** No clock, and so no day of business, is without one. */
export function requireTimeZone(name: unknown): void {
  if (!isTimeZone(String(name))) throw new ServiceError(422, 'INVALID_TIMEZONE', `There is no time zone "${name}".`);
}
