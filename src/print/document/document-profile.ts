/*
 * Works out with which design and on which printer a document prints. The type gives a
 * destination, planOf picks a plan from that destination's list, and documentProfile lays the
 * saved settings over the defaults, then adds what the plan's printer decides. For that, deviceOf
 * merges the plan with its device record, and addressOf reduces the result to connection and print
 * settings.
 */
import type { CashierProfile, OutletPrinters, PrinterDevice, PrintPlan } from '../../shared/records';
import { tr } from '../../shell/texts/language';
import { KITCHEN_CANCELLATION } from './document-checks';
import type { PrintProfile, ReceiptLayout, ReceiptPrinter, ReceiptProfile } from './receipt-data';

const LAYOUT: ReceiptLayout & { title: string; title_id: string } = {
  paper_width: '80',
  language: 'id',
  logo_scope: 'store',
  logo_alignment: 'center',
  header_alignment: 'center',
  title: 'RECEIPT',
  title_id: 'STRUK',
  footer_text: 'Thank you for your purchase',
  footer_text_id: 'Terima kasih atas pembelian Anda',
  show_store_name: true,
  show_address: true,
  show_phone: true,
  show_email: false,
  show_cashier: true,
  show_customer: true,
  show_table: true,
  show_order_note: true,
  show_tax_breakdown: true,
  show_payment: true,
  show_payment_amount: true,
  show_payment_date: true,
  item_layout: 'detailed',
  font_size: 'normal',
};

const PRINTER: ReceiptPrinter = { mode: 'system', host: '', port: 9100, copies: 1, cut_paper: true };

/** The part of the outlet's printers that prints documents of a type. */
export function destinationOf(type: string): 'lobby' | 'kitchen' | 'label' {
  if (type === 'label') return 'label';
  return ['kitchen', 'void', KITCHEN_CANCELLATION].includes(type) ? 'kitchen' : 'lobby';
}

/** The plan that a document was asked for, else the first of its destination. */
export function planOf(printers: OutletPrinters, type: string, routeId: string): PrintPlan | undefined {
  const plans = printers[destinationOf(type)] ?? [];
  // Without a requested id the first plan serves, or undefined when the destination has none;
  // documentProfile then leaves out the printer fields.
  if (!routeId) return plans[0];
  // Option plans can be found by their id for kitchen tickets and cancellations, not for void
  // tickets, and don't serve as a default.
  const optionPlans = type === 'kitchen' || type === KITCHEN_CANCELLATION ? printers.kitchen_option_routes : [];
  const plan = [...plans, ...(optionPlans ?? [])].find(({ id }) => String(id) === routeId);
  if (plan) return plan;
  throw new Error(tr('This printer plan is no longer available. Refresh the printer settings before printing.'));
}

/** The outlet's receipt design and print rules as they hold for one document, with the printer of its plan. */
export function documentProfile(
  type: string,
  saved: ReceiptProfile | null | undefined,
  { behavior, print_rules, printers }: CashierProfile,
  plan: PrintPlan | undefined,
): PrintProfile {
  // Both are fresh objects that the profile holds by reference: the assignments below reach the
  // profile, but not the saved settings or the defaults.
  const layout = { ...LAYOUT, ...saved?.layout };
  const printer = { ...PRINTER, ...saved?.printer };
  const profile: PrintProfile = {
    ...saved,
    layout,
    printer,
    priority_order_memo: !!behavior.priority_order_memo,
    print_rules: { ...print_rules },
  };
  if (plan) {
    const device = deviceOf(plan, printers.devices ?? [], destinationOf(type));
    profile.printer_device = addressOf(device);
    profile.printer_route = {
      id: plan.id,
      name: plan.plan_name || plan.name,
      print_separately: !!plan.print_separately,
      print_total_order: !!plan.print_total_order,
    };
    const { type: kind, host = '', port, paper_width } = device;
    // Kitchen and label papers take the printer's width in any case, lobby papers unless it is a
    // system printer. A layout of '80' for a lobby printer of type 'lan' with 58 mm paper becomes
    // '58'.
    const isForGuests = destinationOf(type) === 'lobby';
    // A receipt that is wider than its printer's paper loses the amounts.
    if (!isForGuests || kind !== 'system') layout.paper_width = String(paper_width || layout.paper_width);
    // A lobby plan leaves mode, host, port and copies as saved; its own are found through
    // printer_device and the plan.
    if (!isForGuests) {
      const copies = plan.copies || printer.copies || 1;
      Object.assign(printer, { mode: kind === 'lan' ? 'lan' : 'system', host, port: port || 9100, copies });
    }
  }
  // Checker copies come from the checker template and stay within 1 to 3: 5 becomes 3, -2 becomes
  // 1, and 0 or a missing value becomes 1.
  if (type === 'checker') printer.copies = Math.min(3, Math.max(1, Number(layout.templates?.checker?.copies) || 1));
  return profile;
}

/** A plan carries its printer's fields, but the printer may have got more since. */
function deviceOf(plan: PrintPlan, devices: PrinterDevice[], destination: string): PrinterDevice {
  const id = plan.printer_id || plan.id;
  const device = devices.find(saved => String(saved.id) === String(id));
  const name = plan.name || device?.name || destination;
  // Plan fields win over device fields. Name and width are set again so that an empty one in the
  // plan falls back to the device, and id is the printer's where the plan names one.
  return { ...device, ...plan, id, name, paper_width: plan.paper_width || device?.paper_width };
}

/** Where the printer is, and how it prints. */
function addressOf(device: PrinterDevice): Partial<PrinterDevice> {
  const { id, name, type, host = '', port, device_id = '', vendor_id = null, product_id = null } = device;
  const { sound_after_print, label_size, printer_language, label_dpi, label_gap_mm } = device;
  const manner = { sound_after_print, label_size, printer_language, label_dpi, label_gap_mm };
  return { id, name, type, host, port: port || 9100, device_id, vendor_id, product_id, ...manner };
}
