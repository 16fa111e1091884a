import type {
  CashierProfile,
  OperationReason,
  PaymentMethod,
  PrinterDevice,
  PrintPlan,
  ReasonCategory,
  SalesRules,
  Store,
} from '../../../src/shared/records';
import { networkOf } from '../../printers/pretend-printers';
import { type Catalog, firstId } from './catalog';
import { company, daily_closing_time } from './outlets';

/** How the registers of an outlet sell, take money and print. */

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
  method('custom_grabfood', 'GrabFood', 'custom', 'other', { builtin: false }),
  method('custom_gofood', 'GoFood', 'custom', 'other', { builtin: false }),
  method('custom_voucher_mall', 'Voucher Mall', 'custom', 'other', { builtin: false, requires_reference: true }),
  method('custom_edc_lama', 'EDC Lama', 'card', 'other', { builtin: false, enabled: false }),
].map((row, sort_order) => ({ ...row, sort_order }));

export const salesRules: SalesRules = {
  tax_enabled: true,
  extra_fee_enabled: true,
  tax_on_item: false,
  tax_before_discount: false,
  exclude_delivery_from_tax: true,
  discount_all_enabled: true,
  closing_day: 'next_day',
  daily_closing_time,
  daily_settlement_enabled: true,
  member_balance_email_enabled: false,
};

const reasons: Record<ReasonCategory, string[]> = {
  complimentary: ['Tamu undangan', 'Permintaan maaf', 'Makan staf'],
  cancel_item: ['Salah input', 'Tamu berubah pikiran', 'Bahan habis'],
  discount: ['Pelanggan tetap', 'Menunggu terlalu lama', 'Acara khusus'],
  cancel_checkout: ['Ganti cara bayar', 'Tambah pesanan'],
  cancel_order: ['Tamu membatalkan', 'Pesanan ganda', 'Dapur tutup'],
  refund: ['Makanan tidak sesuai', 'Salah tagih'],
};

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

export const behavior: CashierProfile['behavior'] = {
  business_model: 'restaurant',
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

export const printRules: CashierProfile['print_rules'] = {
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
export const counterPrinter: PrinterDevice = {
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

/** Drinks print at the bar, food in the kitchen. */
export function registerProfileOf(outlet: Store, catalog: Catalog): CashierProfile {
  const lan = (id: string, name: string, last: number): PrinterDevice => ({
    id,
    name,
    type: 'lan',
    host: `${networkOf(outlet.id)}${last}`,
    port: 9100,
    paper_width: '80',
  });
  const counter = counterPrinter;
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
  const categories = (...names: string[]) => names.map(name => catalog.categories.find(row => row.name === name)!.id);
  const drinks = categories('Kopi', 'Teh', 'Minuman Segar');
  return {
    store_id: outlet.id,
    behavior: { ...behavior, open_new_order_after_checkout: outlet.id === 2 },
    printers: {
      devices: [counter, kitchen, bar, labels],
      lobby: [printPlan(counter, 'Struk')],
      kitchen: [
        printPlan(kitchen, 'Makanan', {
          category_ids: categories('Makanan', 'Camilan', 'Roti', 'Paket'),
          print_total_order: true,
        }),
        printPlan(bar, 'Minuman', { category_ids: drinks, print_separately: true }),
      ],
      label: [printPlan(labels, 'Gelas', { category_ids: drinks })],
    },
    print_rules: printRules,
  };
}
