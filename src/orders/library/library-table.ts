/*
 * Describes the library's table for dataTable: its columns, tick boxes, empty text and row ids.
 * The label maps turn stored codes into words here and also fill the filter lists of the library
 * screen. Ticks go into a set that the caller owns, and the changed callback lets the caller
 * update its batch button.
 */
import { html } from '../../shared/page/html';
import type { Column, TableOptions } from '../../shared/screen/data-table';
import { formatTime } from '../../shared/time/wall-clock';
import type { LibraryOrder, LibraryPage, LibraryView } from './library-state';

export const TYPES: Record<string, string> = {
  dine_in: 'Dine In',
  pickup: 'Take Away / Pick Up',
  delivery: 'Delivery',
};

export const SOURCES: Record<string, string> = {
  cashier: 'Kuvo POS',
  qr_table: 'QR table',
  online_store: 'Online Store',
  dodaviv: 'DodaVIV',
};

/**
 * A missing or NaN value counts as 0. The digits are an upper limit, not padding: 1234.5 with 2
 * digits reads 1,234.5 when the page is in English and 1.234,5 otherwise.
 */
const figures = (value: number, maximumFractionDigits: number) =>
  Number(value || 0).toLocaleString(document.documentElement.lang === 'en' ? 'en-US' : 'id-ID', {
    maximumFractionDigits,
  });

const money = (value: number) => `Rp ${figures(value, 2)}`;
/**
 * Up to three decimals, so a quantity such as 0.125 isn't rounded to 0.13 as money would be.
 */
const count = (value: number) => figures(value, 3);

/** The orders as a table whose rows are ticked to move them to the recycle bin, or out of it. */
export function libraryTable(
  { tr, canDelete, timezone }: LibraryPage,
  { recycle }: LibraryView,
  chosen: Set<number | string>,
  changed: () => void,
): TableOptions<LibraryOrder> {
  const figure = (title: string, cell: (row: LibraryOrder) => string): Column<LibraryOrder> => ({
    title: tr(title),
    figure: true,
    // Passing the text through html makes it markup, which a column's cell has to return.
    cell: row => html`${cell(row)}`,
  });
  // A code without a label is shown as it is: "kiosk" stays "kiosk", while "dine_in" becomes "Dine
  // In".
  const named = (labels: Record<string, string>, value: string) => html`${tr(labels[value] ?? value)}`;
  return {
    tr,
    id: ({ id }) => id,
    empty: html`${tr(recycle ? 'Recycle bin is empty.' : 'No checked-out orders in this range.')}`,
    ticks: {
      chosen,
      changed,
      all: tr('Select all orders on this page'),
      label: ({ order_number }) => `${tr('Select order')} ${order_number}`,
      readOnly: !canDelete,
    },
    columns: [
      { title: tr('Checkout'), cell: ({ checkout_time }) => html`${formatTime(checkout_time, timezone)}` },
      {
        title: tr('Order Code'),
        isName: true,
        // The button carries data-view-order and not data-library, so the library's own click
        // listener passes it over.
        cell: ({ id, order_number }) =>
          html`<button type="button" class="link-button" data-view-order="${id}">${order_number}</button>`,
      },
      { title: tr('Type'), cell: ({ channel }) => named(TYPES, channel) },
      { title: tr('Channel'), cell: ({ source }) => named(SOURCES, source) },
      { title: tr('Tables'), isName: true, cell: ({ table_names }) => html`${table_names || '—'}` },
      figure('Pax', ({ guest_count }) => count(guest_count)),
      figure('Quantity', ({ quantity }) => count(quantity)),
      figure('Subtotal', ({ subtotal }) => money(subtotal)),
      figure('Items Discount', ({ items_discount }) => money(items_discount)),
      figure('Order Discount', ({ order_discount }) => money(order_discount)),
      figure('Points', ({ points_amount }) => money(points_amount)),
      figure('Extra Fee', ({ extra_fee }) => money(extra_fee)),
      figure('Delivery Fee', ({ delivery_fee }) => money(delivery_fee)),
      figure('Taxes', ({ tax_total }) => money(tax_total)),
    ],
  };
}
