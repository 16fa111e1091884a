/*
 * Gives print tests one complete, paid order whose figures agree with each other, at a fixed time
 * so that printed dates don't vary. `receiptData` lays a test's changes over the defaults one
 * level deep, by spreading them last. A list such as `lines` is therefore replaced as a whole, not
 * merged. Store, company, cashier and logos can't be changed through it.
 */
import type { DocumentHead, PrintedOrder, PrintProfile, ReceiptData, ReceiptLayout } from './receipt-data';

/** Half past twelve in Jakarta. */
export const PRINT_TIME = Date.UTC(2026, 8, 29, 5, 30);

interface Changes {
  document?: DocumentHead;
  order?: PrintedOrder;
  layout?: ReceiptLayout;
  /**
   * A `layout` in here replaces the default layout and also whatever the separate `layout` gave,
   * because the profile is spread after both.
   */
  profile?: PrintProfile;
}

/** Print data of a paid order with a drink and a combo, and what the test changes of it. */
export function receiptData(type: string, { document, order, layout, profile }: Changes = {}): ReceiptData {
  // The sums fit: 2 × 20,000 − 5,000 = 35,000 for the first line, 70,000 − 5,000 + 6,500 = 71,500
  // in total, and 100,000 tendered − 28,500 change = 71,500 paid. A test that changes one amount
  // has to change those that depend on it.
  return {
    document: { type, payment_state: 'paid', due_total: 0, ...document },
    store: { id: 7, name: 'Kopi Senja', name_zh: '晚霞咖啡', phone: '0812-3456-7890', timezone: 'Asia/Jakarta' },
    company: { brand_name: 'Senja Group' },
    cashier: { name: 'Sari' },
    logos: { store: { url: '/logo.png' } },
    order: {
      id: 5,
      order_number: 'S-017',
      status: 'completed',
      channel: 'dine_in',
      table_name: 'A8',
      guest_count: 2,
      create_time: PRINT_TIME - 3_600_000,
      lines: [
        {
          id: 1,
          quantity: 2,
          item_name: 'Es Kopi',
          item_name_zh: '冰咖啡',
          option_name: 'Default_SKU_name',
          variant_name: 'Manis',
          variant_name_zh: '甜',
          toppings: [{ name: 'Boba', name_zh: '珍珠' }],
          notes: 'Sedikit es',
          unit_price: 20_000,
          discount_amount: 5_000,
          line_total: 35_000,
          category_name: 'Minuman',
        },
        {
          id: 2,
          quantity: 1,
          item_name: 'Paket Pagi',
          combo_items: [
            { quantity: 1, item_name: 'Roti Bakar', variant_name: 'Cokelat' },
            { quantity: 1, item_name: 'Teh', notes: 'Panas' },
          ],
          unit_price: 30_000,
          line_total: 30_000,
        },
      ],
      subtotal: 70_000,
      discount_total: 5_000,
      tax_total: 6_500,
      fee_total: 0,
      tip_total: 0,
      grand_total: 71_500,
      paid_total: 71_500,
      fees: [{ fee_type: 'tax', fee_name: 'PB1', amount: 6_500 }],
      payments: [{ method: 'cash', amount: 71_500, tendered_amount: 100_000, change_amount: 28_500 }],
      ...order,
    },
    profile: {
      layout: {
        paper_width: '80',
        language: 'en',
        show_table: true,
        show_tax_breakdown: true,
        show_payment: true,
        item_layout: 'detailed',
        footer_text: 'See you soon',
        ...layout,
      },
      ...profile,
    },
  };
}
