/*
 * Lays the café's own choices over the shared outlet defaults. Payment methods and sales rules are
 * the same for all outlets, while the reasons, the receipt profile and the register profile are
 * made for one outlet at a time. The register profile also needs the outlet's catalog, because its
 * print plans refer to categories by id. The defaults are copied and not changed, since other code
 * may read them too.
 */
import type { ReceiptProfile } from '../../../src/print/document/receipt-data';
import type {
  CashierProfile,
  OperationReason,
  PaymentMethod,
  PrinterDevice,
  ReasonCategory,
  SalesRules,
  Store,
} from '../../../src/shared/records';
import { networkOf } from '../../printers/pretend-printers';
import * as defaults from '../outlet-defaults';
import { type Catalog, firstId } from './catalog';
import { company, daily_closing_time } from './outlets';

/** How the registers of an outlet sell, take money and print. */

/** Beside those that every outlet has. */
const ownMethods: Partial<PaymentMethod>[] = [
  { key: 'custom_grabfood', name: 'GrabFood', type: 'custom' },
  { key: 'custom_gofood', name: 'GoFood', type: 'custom' },
  { key: 'custom_voucher_mall', name: 'Voucher Mall', type: 'custom', requires_reference: true },
  { key: 'custom_edc_lama', name: 'EDC Lama', type: 'card', enabled: false },
];

/**
 * An own method starts as a copy of the first default in the group 'other', so one must exist
 * there to supply the remaining fields. What is set in the own entry wins over the copy, except
 * builtin and sort_order, which come last. The sorting goes on where the defaults end: after n of
 * them, the own ones get n to n + 3.
 */
export const paymentMethods: PaymentMethod[] = [
  ...defaults.paymentMethods,
  ...ownMethods.map((own, index) => ({
    ...defaults.paymentMethods.find(({ group }) => group === 'other')!,
    ...own,
    builtin: false,
    sort_order: defaults.paymentMethods.length + index,
  })),
];

export const salesRules: SalesRules = { ...defaults.salesRules, daily_closing_time };

/**
 * The Record type makes the compiler ask for a list for each category, so a new category cannot be
 * forgotten here.
 */
const reasons: Record<ReasonCategory, string[]> = {
  complimentary: ['Tamu undangan', 'Permintaan maaf', 'Makan staf'],
  cancel_item: ['Salah input', 'Tamu berubah pikiran', 'Bahan habis'],
  discount: ['Pelanggan tetap', 'Menunggu terlalu lama', 'Acara khusus'],
  cancel_checkout: ['Ganti cara bayar', 'Tambah pesanan'],
  cancel_order: ['Tamu membatalkan', 'Pesanan ganda', 'Dapur tutup'],
  refund: ['Makanan tidak sesuai', 'Salah tagih'],
};

/**
 * The index is counted after the lists are joined, so ids run on across categories: 'Salah input',
 * the first of the second list, gets the outlet's first id plus 3. Adding a reason in the middle
 * moves the ids of those after it.
 */
export const operationReasonsOf = (outlet: Store): OperationReason[] =>
  (Object.entries(reasons) as [ReasonCategory, string[]][])
    .flatMap(([applies_to, names]) => names.map(name => ({ applies_to, name })))
    .map(({ applies_to, name }, index) => ({
      id: firstId(outlet, 100) + index,
      name,
      active: true,
      status: 'active',
      store_id: outlet.id,
      company_id: company.id,
      data: { applies_to, description: '' },
    }));

/** Headed by the café's name, and with dishes that add up to the subtotal above the discount. */
export function receiptProfileOf(outlet: Store): ReceiptProfile {
  // A spread copies one level only, so layout, templates and lobby are each spread again. Without
  // that, setting one field would drop its neighbours.
  const { layout, ...profile } = defaults.receiptProfile;
  const templates = layout?.templates;
  return {
    ...profile,
    layout: {
      ...layout,
      service_charge_before_tax: true,
      outlet_name: `${company.brand_name} ${outlet.name}`,
      templates: { ...templates, lobby: { ...templates?.lobby, after_discount: false } },
    },
  };
}

/** Drinks print at the bar, food in the kitchen. */
export function registerProfileOf(outlet: Store, catalog: Catalog): CashierProfile {
  // The last number is joined as text to what networkOf returns for the outlet, so every outlet
  // has its printers at the same endings.
  const lan = (id: string, name: string, last: number): PrinterDevice => ({
    id,
    name,
    type: 'lan',
    host: `${networkOf(outlet.id)}${last}`,
    port: 9100,
    paper_width: '80',
  });
  const kitchen = lan('kitchen', 'Dapur', 21);
  const bar = lan('bar', 'Bar', 22);
  const labels: PrinterDevice = {
    ...lan('labels', 'Label gelas', 23),
    paper_width: '58',
    label_size: '40x30',
    printer_language: 'tspl',
    label_dpi: 203,
    label_gap_mm: 2,
  };
  // Names must match the catalog exactly; one that is missing there makes this throw instead of
  // leaving a print plan without its category.
  const categories = (...names: string[]) => names.map(name => catalog.categories.find(row => row.name === name)!.id);
  const drinks = categories('Kopi', 'Teh', 'Minuman Segar');
  const profile = defaults.registerProfile(outlet.id, company.business_type);
  // The default devices stay in front of the three added here, but the kitchen and label plans
  // replace the default ones. Drinks appear in two plans, once for the bar and once for the cup
  // labels.
  return {
    ...profile,
    behavior: { ...profile.behavior, open_new_order_after_checkout: outlet.id === 2 },
    printers: {
      ...profile.printers,
      devices: [...profile.printers.devices!, kitchen, bar, labels],
      kitchen: [
        defaults.printPlan(kitchen, 'Makanan', {
          category_ids: categories('Makanan', 'Camilan', 'Roti', 'Paket'),
          print_total_order: true,
        }),
        defaults.printPlan(bar, 'Minuman', { category_ids: drinks, print_separately: true }),
      ],
      label: [defaults.printPlan(labels, 'Gelas', { category_ids: drinks })],
    },
  };
}
