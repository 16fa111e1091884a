/** What registers call a kind of record when its changes reach them, and which of an outlet's two counters it moves. */
interface FollowedRecord {
  /** Without it, registers hear only that the counter has moved. */
  entity?: string;
  counter: 'catalog' | 'orders';
}

/** Registers hear of nothing else. */
export const followedRecords: Record<string, FollowedRecord> = {
  orders: { entity: 'order', counter: 'orders' },
  'qr-requests': { entity: 'qr_customer_request', counter: 'orders' },
  'register-shifts': { counter: 'orders' },
  // Every payment moves somebody's points: that alone is no reason to read a menu again.
  members: { counter: 'catalog' },
  reservations: { entity: 'reservation', counter: 'catalog' },

  items: { entity: 'item', counter: 'catalog' },
  categories: { entity: 'category', counter: 'catalog' },
  options: { entity: 'option', counter: 'catalog' },
  variants: { entity: 'variant', counter: 'catalog' },
  combos: { entity: 'combo', counter: 'catalog' },
  fees: { entity: 'fee', counter: 'catalog' },
  toppings: { entity: 'topping', counter: 'catalog' },
  'item-toppings': { entity: 'topping', counter: 'catalog' },
  'item-fees': { entity: 'fee', counter: 'catalog' },
  'item-barcodes': { entity: 'item', counter: 'catalog' },
  'seasonal-prices': { entity: 'item', counter: 'catalog' },
  promotions: { entity: 'promotion', counter: 'catalog' },
  // Coupons count themselves whenever one is used: registers read those with the next setting.
  'member-cards': { counter: 'catalog' },
  'member-topup-plans': { counter: 'catalog' },

  tables: { entity: 'table', counter: 'catalog' },
  'table-groups': { entity: 'table', counter: 'catalog' },
  'sales-types': { entity: 'sales_type', counter: 'catalog' },
  'operation-reasons': { entity: 'operation_reason', counter: 'catalog' },
  'payment-methods': { entity: 'payment_method_settings', counter: 'catalog' },
  'sales-settings': { entity: 'sales_settings', counter: 'catalog' },
  'cashier-profiles': { entity: 'setting', counter: 'catalog' },
  'receipt-profiles': { entity: 'setting', counter: 'catalog' },
  // Without a network, registers keep to a customer's limit by themselves.
  receivables: { counter: 'catalog' },
  // What was booked elsewhere may have gone through this register's drawer.
  'bookkeeping-entries': { counter: 'catalog' },
  // What its people may do comes with the settings.
  roles: { counter: 'catalog' },
  // So does whether it is open.
  stores: { counter: 'catalog' },
  users: { counter: 'catalog' },
};

export function typesOf(counter: FollowedRecord['counter']): string[] {
  return Object.keys(followedRecords).filter(type => followedRecords[type]!.counter === counter);
}
