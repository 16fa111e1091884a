/*
 * Gives tests a small set of register rows whose ids fit together. The open bill belongs to outlet
 * 7, sits at table 11, uses sales type 9 and sells item 1 to member 5, whose card is of type 61.
 * `registerData` includes the bill that `savedOrder` makes, and both functions take changes that
 * are laid over the defaults. When an id or a price changes here, the rows that refer to it must
 * change too.
 */
import type { Order, PosData } from '../../src/shared/records';

/** An outlet's register data, small: what tests of work without the service sell, charge and pay. */
export function registerData(more: Partial<PosData> = {}): PosData {
  // The rows cover different cases: item 1 has an effective price below its selling price, a size
  // and a topping, while item 2 has none of these and its tax is off. Of the six payment methods
  // `qris` alone is disabled.
  const data = {
    cashierProfile: {
      behavior: { offline_mode_allowed: true, quick_order: true },
      printers: { lobby: [], kitchen: [], label: [] },
      print_rules: { auto_void_bill: true },
    },
    items: [
      { id: 1, name: 'Kopi susu', category_id: 4, sell_price: 20_000, effective_sell_price: 18_000, tax_mode: 'store' },
      { id: 2, name: 'Air putih', category_id: 4, sell_price: 5_000, tax_mode: 'off' },
    ],
    options: [{ id: 8, item_id: 1, name: 'Besar', general_price: 25_000 }],
    variants: [],
    toppings: [{ id: 6, item_id: 1, name: 'Boba', price: 4_000 }],
    combos: [{ id: 3, name: 'Paket pagi', sell_price: 30_000, items: [], fee_ids: [21], barcodes: [] }],
    categories: [{ id: 4, name: 'Kopi' }],
    fees: [],
    itemFees: { data: [] },
    salesTypes: [{ id: 9, name: 'Dine in', category: 'dine_in', fee_ids: [] }],
    salesSettings: { rules: {} },
    paymentMethods: {
      methods: [
        { key: 'cash', name: 'Tunai', type: 'cash', enabled: 1 },
        { key: 'card', name: 'Kartu', type: 'card', enabled: 1 },
        { key: 'wallet', name: 'Kartu anggota', type: 'member_card', enabled: 1 },
        { key: 'points', name: 'Poin', type: 'points', enabled: 1 },
        { key: 'free', name: 'Gratis', type: 'free', enabled: 1 },
        { key: 'qris', name: 'QRIS', type: 'qris', enabled: 0 },
      ],
    },
    tables: [
      { id: 11, store_id: 7, name: 'A1', active: 1 },
      { id: 12, store_id: 7, name: 'A2', active: 1 },
    ],
    tableGroups: [{ id: 21, name: 'Teras' }],
    tableCount: 2,
    orders: [savedOrder()],
    members: [
      {
        id: 5,
        name: 'Laras',
        phone: '0812',
        points_balance: 100,
        member_cards: [
          { id: 51, member_id: 5, card_type_id: 61, card_number: '1', balance: 50_000, active: 1, prepaid_enabled: 1 },
        ],
      },
    ],
    reservations: [{ id: 71, status: 'pending' }],
    seasonalPrices: [{ id: 81, item_id: 1, price: 15_000, start_time: 0, end_time: 1 }],
    offlineViews: {
      binding: { schema: 1, companyId: 1, storeId: 7, userId: 3 },
      promotions: [{ id: 91, name: 'Senin hemat', enabled: 1 }],
      memberPrograms: {
        cards: [{ id: 61, name: 'Kartu Senja', prepaid_enabled: 1 }],
        topupPlans: [
          { id: 65, name: 'Hemat', pay_amount: 90_000, credit_amount: 100_000, bonus_points: 10, card_type_ids: [61] },
        ],
        pointRules: { redeem_points: 50, redeem_amount: 500 },
      },
      registerShifts: [{ id: 95, store_id: 7, operator_id: 4, start_time: 1, opening_cash: 0 }],
    },
  };
  // `more` replaces whole top-level fields: giving `paymentMethods` drops all six default methods
  // instead of adding to them. The clone keeps a test's changes away from the objects it passed
  // in. It also means that `more` can't hold functions, which `structuredClone` refuses with an
  // error.
  return structuredClone({ ...data, ...more }) as unknown as PosData;
}

/** A bill of table A1: two coffees for 18,000 each. */
export function savedOrder(more: Partial<Order> = {}): Order {
  // 2 × 18,000 makes the line total of 36,000, which the subtotal and the grand total repeat.
  // Nothing is worked out again from `more`: a test that changes the lines or adds a fee must give
  // the matching totals itself.
  const line = { item_id: 1, item_name: 'Kopi susu', quantity: 2, unit_price: 18_000, line_total: 36_000 };
  return {
    id: 101,
    store_id: 7,
    order_number: 'M-101',
    status: 'open',
    channel: 'dine_in',
    sales_type_id: 9,
    table_id: 11,
    table_ids: [11],
    table_name: 'A1',
    member_id: 5,
    member_name: 'Laras',
    member_number: 'M-5',
    create_time: 1000,
    update_time: 1000,
    lines: [{ id: 1011, order_id: 101, ...line }],
    payments: [],
    fees: [],
    promotions: [],
    operation_reasons: [],
    guests: [],
    subtotal: 36_000,
    discount_total: 0,
    tax_total: 0,
    included_tax_total: 0,
    fee_total: 0,
    tip_total: 0,
    grand_total: 36_000,
    paid_total: 0,
    ...more,
  };
}
