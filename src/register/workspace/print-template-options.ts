/**
 * Holds the fixed table of switches that each print destination offers, grouped under the titles
 * an editor shows. A destination selects its groups, a group lists its options in display order,
 * and each option carries the default that counts until an outlet has saved a template. The same
 * key may occur under several destinations with another default or label: `quantity_first` starts
 * on for the checker and off for the lobby, and `waiter` starts off for the lobby and on for the
 * kitchen.
 */
export type TemplateDestination = 'checker' | 'lobby' | 'kitchen';

/** A switch of a print template; `on` when the outlet has saved no template. */
export interface TemplateOption {
  /**
   * Unique within a destination but not across them, so a setting is identified by destination and
   * key together.
   */
  key: string;
  /**
   * English text, which may differ for one key: `logo` reads "Logo" for the lobby and "Outlet /
   * company logo" for the kitchen.
   */
  label: string;
  /**
   * These objects are shared by everyone who imports the table; setting this on one of them would
   * change the default for the whole page, so copy an option before changing it.
   */
  on: boolean;
}

/**
 * Titles such as "Items" come back under several destinations, so a title alone doesn't identify a
 * group.
 */
export interface TemplateGroup {
  title: string;
  options: TemplateOption[];
}

/**
 * Together with `on` below, keeps the default readable at the start of each row in the table.
 */
const off = (key: string, label: string): TemplateOption => ({ key, label, on: false });
const on = (key: string, label: string): TemplateOption => ({ key, label, on: true });

/** What each kind of print may show, as the template editor lists it. */
export const cashierTemplateGroups: Readonly<Record<TemplateDestination, readonly TemplateGroup[]>> = {
  checker: [
    {
      title: 'Items',
      options: [
        off('logo', 'Logo'),
        off('show_prices', 'Show item prices'),
        off('mark_items', 'Show checkboxes'),
        on('quantity_first', 'Quantity first'),
        off('large_item_font', 'Large item names'),
        off('bilingual', 'Print bilingual item names'),
      ],
    },
  ],
  lobby: [
    {
      title: 'Header',
      options: [
        on('logo', 'Logo'),
        on('store_name', 'Outlet name'),
        on('order_number', 'Order number'),
        off('address', 'Address'),
        off('contact', 'Contact info'),
        off('customer', 'Customer'),
      ],
    },
    {
      title: 'Items',
      options: [
        off('bilingual', 'Print bilingual item names'),
        off('large_font', 'Large document text'),
        off('large_item_font', 'Large item names'),
        off('quantity_first', 'Quantity first'),
        off('hide_prices_on_bill', 'Hide prices on pre-payment bills'),
        off('category_subtotal', 'Category subtotal'),
        off('checker', 'Checker mode'),
        off('unit_price', 'Unit price'),
        off('topping_type', 'Topping type'),
      ],
    },
    {
      title: 'Bill',
      options: [
        on('after_discount', 'Amount after discount'),
        off('discount_details', 'Item discount details'),
        off('paid_status', 'Paid status'),
      ],
    },
    {
      title: 'Other',
      options: [
        off('delivery', 'Delivery information'),
        off('guests', 'Person(s)'),
        off('cashier', 'Cashier'),
        off('waiter', 'Waiter'),
        off('memo', 'Memo'),
        off('category_summary', 'Category summary'),
        off('subcategory_summary', 'Subcategory summary'),
        off('member', 'Member information'),
        off('write_off', 'Write-off amount'),
        off('rounding', 'Rounding amount'),
        off('cancellation', 'Cancellation reason'),
      ],
    },
    {
      title: 'Footer',
      options: [
        on('ordered_date', 'Order date and time'),
        on('payment_date', 'Payment date and time'),
        off('print_time', 'Print time'),
        on('paid_amount', 'Amount paid'),
        off('print_count', 'Print copies'),
        on('footer', 'Conclusion'),
        on('order_status', 'Order status'),
      ],
    },
  ],
  kitchen: [
    {
      title: 'Header',
      options: [
        off('logo', 'Outlet / company logo'),
        off('store_name', 'Outlet name'),
        on('order_number', 'Order number'),
        off('customer', 'Customer'),
      ],
    },
    {
      title: 'Items',
      options: [
        off('bilingual', 'Print bilingual item names'),
        off('large_font', 'Large document text'),
        off('large_item_font', 'Large item names'),
        off('category', 'Category information'),
      ],
    },
    {
      title: 'Other',
      options: [off('guests', 'Person(s)'), on('waiter', 'Waiter'), off('memo', 'Memo')],
    },
  ],
};
