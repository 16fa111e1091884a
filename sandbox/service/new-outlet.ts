import { randomUUID } from 'node:crypto';
import type { CashierProfile, Company, DeliveryRules, PublicLibrary, Store } from '../../src/shared/records';
import { DEFAULT_TIME_ZONE, isTimeZone } from '../../src/shared/time/wall-clock';
import type { Row } from './demo/demo-business';
import { salesType } from './demo/pricing';
import { receiptProfile } from './demo/receipts';
import { behavior, counterPrinter, paymentMethods, printPlan, printRules, salesRules } from './demo/register';
import type { Service } from './service';
import { ServiceError } from './service-error';
import type { Fields } from './store/records';

/** What a new outlet is told by whoever opens it; the rest has a usual value. */
export type NewOutlet = Partial<Omit<Store, 'id'>> & { company_id: number; name: string } & Fields;

/** An outlet that can sell at once, but for its menu. Inside a transaction of the caller's, it comes with the rest. */
export function openOutlet(service: Service, outlet: NewOutlet): Store & Row {
  const { records } = service;
  return records.together(() => {
    const store = records.create('stores', {
      active: 1,
      business_type: 'fnb',
      timezone: DEFAULT_TIME_ZONE,
      currency: 'IDR',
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
    'public-libraries': { library },
    'cashier-profiles': registerProfile({ business_type: company?.business_type, ...store }),
    'receipt-profiles': receiptProfile,
    'payment-methods': { methods: paymentMethods.filter(({ builtin }) => builtin) },
    'sales-settings': { rules: { ...salesRules, daily_closing_time: store.daily_closing_time || '00:00' } },
  };
  const owner = { id: store.id, store_id: store.id, company_id: store.company_id };
  for (const [type, record] of Object.entries(settings))
    if (!records.has(type, store.id)) records.change(type, { update_time: 0, ...owner }, { ...record });
  if (records.count('sales-types', { store: store.id })) return;
  for (const type of salesTypes) records.create('sales-types', { ...type, ...owner });
}

/** Nothing is delivered until somebody says from where, and for how much. */
const deliveryRules: DeliveryRules = {
  pickup_location: null,
  active: false,
  area_km: 5,
  minimum_order_amount: 0,
  fee_mode: 'distance',
  opening_hours: [],
  distance_fees: [],
  time_fees: [],
};

const library: PublicLibrary = {
  show_queue: true,
  poster_interval_seconds: 10,
  posters: [],
  draft_enabled: false,
  draft_interval_seconds: 10,
  drafts: [],
};

function registerProfile({ id, business_type }: Store): CashierProfile {
  return {
    store_id: id,
    behavior: { ...behavior, business_model: business_type === 'fnb' ? 'restaurant' : 'quick_service' },
    printers: {
      devices: [counterPrinter],
      lobby: [printPlan(counterPrinter, 'Struk')],
      kitchen: [],
      label: [],
    },
    print_rules: printRules,
  };
}

const salesTypes = [
  salesType('Dine In', 'dine_in'),
  salesType('Take Away', 'take_away'),
  salesType('Delivery', 'delivery'),
];

/** No clock, and so no day of business, is without one. */
export function requireTimeZone(name: unknown): void {
  if (!isTimeZone(String(name))) throw new ServiceError(422, 'INVALID_TIMEZONE', `There is no time zone "${name}".`);
}
