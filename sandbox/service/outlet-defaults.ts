/*
 * Holds the records that a new outlet starts with: payment methods, sales types, sales rules,
 * register and print settings, receipt layout, delivery, online orders and the public library.
 * Where rows share a shape, a small function fills in the usual fields and spreads `more` last, so
 * a caller's values win over the defaults. registerProfile puts the register constants together
 * for one store. These constants are shared objects: each profile refers to the same print rules
 * and counter printer, so copy them before changing one outlet's values.
 */
import type { ReceiptProfile } from '../../src/print/document/receipt-data';
import type {
  BusinessType,
  CashierProfile,
  DeliveryRules,
  OnlineOutletRules,
  PaymentMethod,
  PrinterDevice,
  PrintPlan,
  PublicLibrary,
  SalesCategory,
  SalesRules,
  SalesType,
} from '../../src/shared/records';

/** What an outlet begins with, before anybody has typed anything into it. */

const method = (
  key: string,
  name: string,
  type: PaymentMethod['type'],
  group: PaymentMethod['group'],
  more: Partial<PaymentMethod> = {},
): PaymentMethod => ({
  key,
  name,
  type,
  group,
  builtin: true,
  enabled: true,
  requires_reference: false,
  requires_card_last6: false,
  exclude_receipt: false,
  ...more,
});

/**
 * The order of the rows matters: the index becomes sort_order, from 0 for Cash to 8 for
 * Complimentary, so a row put in between moves all that follow. It is written after method() has
 * run and would replace a sort_order given in `more`. Key and type differ on purpose:
 * 'credit_card' has the type 'card', while the key and type 'credit' mean a sale on account.
 * Payments move balances by type, never by key.
 */
export const paymentMethods: PaymentMethod[] = [
  method('cash', 'Cash', 'cash', 'primary'),
  method('qris', 'QRIS', 'qris', 'primary'),
  method('debit_card', 'Debit Card', 'card', 'primary'),
  method('credit_card', 'Credit Card', 'card', 'primary', { requires_card_last6: true }),
  method('member_card', 'Member Card', 'member_card', 'primary'),
  method('points', 'Points', 'points', 'primary'),
  method('transfer', 'Bank Transfer', 'transfer', 'other'),
  method('credit', 'On Account', 'credit', 'other'),
  method('free', 'Complimentary', 'free', 'other'),
].map((row, sort_order) => ({ ...row, sort_order }));

/** A way to sell that costs nothing more, unless it says so. */
export const salesType = (
  name: string,
  category: SalesCategory,
  more: Partial<SalesType> = {},
): Omit<SalesType, 'id'> => ({
  name,
  category,
  channel: category === 'take_away' ? 'pickup' : category,
  platform: '',
  active: true,
  status: 'active',
  fee_ids: [],
  platform_fee: null,
  rounding_enabled: false,
  rounding_rule: { calculation: 'floor', unit: 100 },
  ...more,
});

/**
 * These have no id yet, as the return type of salesType says. The channel follows the category
 * except for take_away: Take Away gets the channel 'pickup', while Dine In and Delivery keep
 * 'dine_in' and 'delivery'.
 */
export const salesTypes = [
  salesType('Dine In', 'dine_in'),
  salesType('Take Away', 'take_away'),
  salesType('Delivery', 'delivery'),
];

/** What is spent or earned once is booked here; the office renames both, but deletes neither. */
export const oneOffCategory = { name: 'Lain-lain', code: 'MISC_INCOME', active: true };
export const oneOffExpense = { name: 'Pengeluaran lain', code: 'OTHER_EXPENSE', active: true };

/**
 * closing_day and daily_closing_time belong together: '00:00' of the next day is the midnight at
 * which a day ends, while '00:00' of the same day would be the one it starts with.
 */
export const salesRules: SalesRules = {
  tax_enabled: true,
  extra_fee_enabled: true,
  tax_on_item: false,
  tax_before_discount: false,
  exclude_delivery_from_tax: true,
  discount_all_enabled: true,
  closing_day: 'next_day',
  daily_closing_time: '00:00',
  daily_settlement_enabled: true,
  member_balance_email_enabled: false,
};

/**
 * business_model is left out because registerProfile derives it from the business type. It spreads
 * this object after that value, so a business_model added here would win for every outlet. The
 * spread copies one level only: quick_modes and auto_checkout_modes stay shared between profiles.
 * Mind the spelling as well: the mode is 'takeaway' here, but the sales category is 'take_away'.
 */
const behavior: CashierProfile['behavior'] = {
  quick_order: false,
  quick_modes: { sold_out: true, reservations: true, seasonal: true, bookkeeping: true },
  select_first_variant_by_default: true,
  print_label: false,
  priority_order_memo: false,
  allow_negative_inventory: true,
  birthday_prompt_enabled: true,
  auto_checkout_enabled: true,
  auto_checkout_modes: { dine_in: true, takeaway: true, pickup: true, delivery: false },
  open_new_order_after_checkout: false,
  delivery_payment_proof_enabled: true,
  open_cash_drawer_after_cash_payment: true,
  cash_drawer_payment_mode: 'cash',
  cash_drawer_pin: 2,
  cash_drawer_pulse_ms: 100,
  auto_lock: false,
  offline_mode_allowed: true,
};

/**
 * Kitchen tickets are switched on although registerProfile starts with an empty kitchen list, so
 * they have no plan to print with until the outlet adds one. The secondary language is named while
 * print_two_language_copies is still off.
 */
const printRules: CashierProfile['print_rules'] = {
  auto_customer_bill_after_checkout: true,
  auto_kitchen_ticket_after_approval: true,
  auto_item_label_after_place: false,
  auto_order_bill_after_place: false,
  auto_void_bill: true,
  print_two_topup_copies: false,
  print_two_language_copies: false,
  print_language_primary: 'profile',
  print_language_secondary: 'en',
  paper_footer_mm: 20,
  ticket_print_preview: false,
};

/** The printer in the register itself. */
const counterPrinter: PrinterDevice = {
  id: 'counter',
  name: 'Kasir',
  type: 'builtin',
  device_id: 'sunmi:internal',
  paper_width: '80',
};

/** One job of a printer. */
export const printPlan = (device: PrinterDevice, plan_name: string, more: Partial<PrintPlan> = {}): PrintPlan => ({
  ...device,
  id: `plan-${device.id}`,
  printer_id: device.id,
  plan_name,
  copies: 1,
  ...more,
});

/** How its registers sell and print. */
export function registerProfile(store_id: number, business_type: BusinessType = 'fnb'): CashierProfile {
  // Only 'fnb' becomes a restaurant; any other business type is a quick_service. The one lobby
  // plan has the id 'plan-counter' and the printer_id 'counter', because printPlan spreads the
  // device first and then replaces its id. Its type stays 'builtin', so a search for a 'lan' plan
  // among the lobby printers finds nothing in a fresh profile.
  return {
    store_id,
    behavior: { business_model: business_type === 'fnb' ? 'restaurant' : 'quick_service', ...behavior },
    printers: {
      devices: [counterPrinter],
      lobby: [printPlan(counterPrinter, 'Struk')],
      kitchen: [],
      label: [],
    },
    print_rules: printRules,
  };
}

/** How its documents look. */
export const receiptProfile: ReceiptProfile = {
  layout: {
    paper_width: '80',
    language: 'id',
    logo_scope: 'store',
    footer_text: 'Thank you. See you soon!',
    footer_text_id: 'Terima kasih. Sampai jumpa lagi!',
    show_table: true,
    show_tax_breakdown: true,
    show_payment: true,
    item_layout: 'detailed',
    templates: {
      lobby: {
        logo: true,
        store_name: true,
        address: true,
        contact: true,
        order_number: true,
        ordered_date: true,
        payment_date: true,
        guests: true,
        cashier: true,
        paid_amount: true,
        after_discount: true,
        rounding: true,
        delivery: true,
        footer: true,
      },
      kitchen: { order_number: true, large_item_font: true, guests: true, waiter: true, memo: true },
      checker: { quantity_first: true, mark_items: true, copies: 1 },
    },
  },
  printer: { mode: 'system', copies: 1, cut_paper: true, sound_after_print: false },
};

/** Guests order at all tables, also at those that are still to come, until the outlet chooses some. */
export const onlineRules: Partial<OnlineOutletRules> = { table_ids: null };

/** Nothing is delivered until somebody says from where, and for how much. */
export const deliveryRules: DeliveryRules = {
  pickup_location: null,
  active: false,
  area_km: 5,
  minimum_order_amount: 0,
  fee_mode: 'distance',
  opening_hours: [],
  distance_fees: [],
  time_fees: [],
};

/**
 * Both lists start empty and drafts are off, but their intervals are set already, so switching
 * drafts on needs no further value.
 */
export const library: PublicLibrary = {
  show_queue: true,
  poster_interval_seconds: 10,
  posters: [],
  draft_enabled: false,
  draft_interval_seconds: 10,
  drafts: [],
};
