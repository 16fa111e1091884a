/*
 * Gives tests the body of the customer page and a small menu to fill it with. The imports without
 * names are there for what they do on loading, so they run before a test touches the page. The
 * HTML is read once, while this module loads, from a path relative to the working directory: tests
 * have to start at the project root. smallMenu puts the menu together from the builders above it.
 */
import { readFileSync } from 'node:fs';
import type { PublicCombo, PublicItem, PublicMenuReply } from '../../shared/records';
import '../../shared/prices/charges/checkout-charges.script';
import '../../shared/prices/charges/table-charge-policy.script';
import '../../shared/prices/promotion-plans.script';
import '../../shared/prices/variant-pricing.script';
import '../choices/combo-picker/customer-combo-picker.script';
import '../submit/customer-submit.script';

/** For tests: the page as it ships, with the scripts that come before its own, and a menu with one of each kind. */
export const menuPage = /<body>(.*)<\/body>/s.exec(readFileSync('src/customer/customer-menu.html', 'utf8'))![1]!;

/**
 * The fields in more win over the defaults. The two prices are separate: item(1, 'Water', {
 * sell_price: 8_000 }) still has a display_price of 10_000.
 */
export const item = (id: number, name: string, more: Partial<PublicItem> = {}): PublicItem => ({
  id,
  name,
  sell_price: 10_000,
  display_price: 10_000,
  category_id: 1,
  ...more,
});

/**
 * An option of an item. One price fills both general_price and display_price, unless more sets
 * them apart.
 */
const size = (id: number, name: string, price: number, more = {}) => ({
  id,
  name,
  general_price: price,
  display_price: price,
  is_for_sale: 1 as const,
  ...more,
});

/**
 * Each row holds a different case. Tea has no group; Rice and Rendang spell theirs 'Main' and
 * 'main ', which differ in case and a trailing space. Sweets states its mode and its required 3 on
 * Cake alone, and has one row that isn't available.
 */
const lunch: PublicCombo = {
  id: 1,
  name: 'Lunch',
  sell_price: 50_000,
  display_price: 50_000,
  category_id: 3,
  items: [
    { id: 1, name: 'Tea', quantity: 1, price_delta: 1_000 },
    { id: 2, name: 'Rice', quantity: 1, group_name: 'Main', required_quantity: 1 },
    { id: 3, name: 'Rendang', quantity: 1, group_name: 'main ', price_delta: 9_000 },
    {
      id: 4,
      name: 'Cake',
      quantity: 2,
      group_name: 'Sweets',
      group_mode: 'range',
      required_quantity: 3,
      price_delta: 500,
    },
    { id: 5, name: 'Klepon', quantity: 1, group_name: 'Sweets', available: false },
    { id: 6, name: 'Fruit', quantity: 1, group_name: 'Sweets' },
  ],
};

/**
 * The fields in more replace whole top-level fields and aren't merged: smallMenu({ items: [] })
 * has no items left, but keeps its categories and fees. Each call builds new items, while the
 * lunch object is shared between calls, so a test shouldn't change it in place. The odd rows are
 * deliberate cases: category 9 names a parent, 77, that isn't in the list, top categories have
 * null or 0 as parent, and item 7 tracks a stock of 0.
 */
export const smallMenu = (more: Partial<PublicMenuReply> = {}): PublicMenuReply => ({
  store: { name: 'Menteng' },
  company: { name: 'Kopi', business_type: 'fnb' },
  checkout: { tax_enabled: true, extra_fee_enabled: true },
  ordering_rules: { pickup_enabled: true, delivery: { active: true } },
  categories: [
    { id: 9, name: 'Lost', parent_category_id: 77 },
    { id: 1, name: 'Drinks', parent_category_id: null },
    { id: 2, name: 'Coffee', parent_category_id: 1 },
    { id: 3, name: 'Sets', parent_category_id: 0 },
  ],
  items: [
    item(1, 'Water'),
    item(2, 'Coffee', {
      category_id: 2,
      is_recommended: true,
      option_selection_required: 1,
      options: [size(21, 'Small', 20_000), size(22, 'Large', 25_000, { min_order: 4 })],
    }),
    item(3, 'Fish', { is_weighing_item: 1, selling_unit: 'kg', quantity_multiplier: 0.25, tax_mode: 'off' }),
    item(4, 'Rice', {
      variants: [
        { id: 41, name: 'Mild', group_name: 'Heat', is_required: 1 },
        { id: 42, name: 'Hot', group_name: 'heat ', price_delta: 2_000 },
      ],
      toppings: [
        { id: 43, name: 'Egg', price: 3_000 },
        { id: 44, name: 'Sambal', price: 0 },
      ],
    }),
    item(5, 'Inside combos', { menu_access_json: '{"combo_only":true}' }),
    item(6, 'Table only', { allowed_channels: ['dine_in'] }),
    item(7, 'Gone', { stock_tracking_enabled: 1, stock_quantity: 0 }),
  ],
  combos: [lunch],
  promotions: [],
  fees: [
    {
      id: 1,
      name: 'Tax',
      fee_type: 'tax',
      calculation: 'percentage',
      value: 10,
      enabled: 1,
      is_global: 1,
      apply_scope: 'order',
    },
    {
      id: 2,
      name: 'Service',
      fee_type: 'service',
      calculation: 'percentage',
      value: 5,
      enabled: 1,
      is_global: 1,
      apply_scope: 'order',
    },
  ],
  fee_bindings: [],
  combo_fee_bindings: [],
  ...more,
});
