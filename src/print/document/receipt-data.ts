import type {
  AppliedFee,
  Flag,
  KitchenChange,
  KitchenRevision,
  Order,
  OrderComboItem,
  OrderLine,
  OrderTopping,
  PaperWidth,
  Payment,
  PrinterDevice,
  PrintRules,
  Store,
} from '../../shared/records';
import type { TemplateFlags, TemplateName } from './print-templates';
import type { CopyLanguage } from './print-texts';

/**
 * Everything about one document of one order that printing needs. The service sends it, or the register builds it on
 * the device. Whatever is missing counts as empty.
 */
export interface ReceiptData {
  document: DocumentHead;
  order: PrintedOrder;
  store?: Partial<Store>;
  company?: {
    id?: number | undefined;
    brand_name?: string;
    legal_name?: string;
    phone?: string;
    email?: string;
    npwp_number?: string;
  };
  cashier?: { id?: number | undefined; name?: string; employee_number?: string } | null;
  waiter?: { name?: string } | null;
  logos?: { [scope in LogoScope]?: Logo | null };
  profile?: PrintProfile;
}

/** What to print. */
export interface DocumentHead {
  /**
   * "receipt" when missing, "bill", "finance", "checker", "kitchen", "void", "delivery", "pickup", "qr-request" or
   * "label". Others print in the general form.
   */
  type?: string;
  payment_state?: string;
  due_total?: number;

  /** The document's own title in each language. */
  id?: string;
  en?: string;
  zh?: string;
  ko?: string;
  ja?: string;

  /** A kitchen ticket that takes a whole order back. */
  cancellation?: Flag;
  /** Already one piece of a split kitchen print. */
  kitchen_segmented?: Flag;
  /** The lines whose changes this printer's plan covers. */
  kitchen_revision_line_ids?: number[];

  // requests that guests sent by QR
  checker?: Flag;
  approved?: Flag;
  amounts_known?: Flag;
  request_id?: number | string;
  claim_token?: string;
}

/** An order as printing reads it. Keys of its channel and state may be ones that the program doesn't know. */
export interface PrintedOrder extends Partial<Omit<Order, 'channel' | 'status' | 'lines' | 'fees' | 'payments'>> {
  channel?: string;
  status?: string;
  lines?: PrintedLine[];
  fees?: Partial<AppliedFee & { name: string }>[];
  payments?: PrintedPayment[];
  /** On orders that were brought over from an earlier system. */
  staff_context?: { service_staff?: { name?: string } | null } | null;
}

export interface PrintedLine extends Partial<Omit<OrderLine, 'toppings' | 'combo_items'>>, TranslatedItem {
  toppings?: PrintedTopping[];
  combo_items?: PrintedComponent[];
  subcategory_name?: string;
}

/** One part of a combo. */
export interface PrintedComponent extends Partial<OrderComboItem>, TranslatedItem {
  name?: string;
  component_notes?: string;
}

interface TranslatedItem {
  item_name_zh?: string;
  item_name_ko?: string;
  item_name_ja?: string;
  item_bilingual_name?: string;
  bilingual_name?: string;
  variant_name_zh?: string;
  variant_name_ko?: string;
  variant_name_ja?: string;
}

export type PrintedTopping = OrderTopping & { name_zh?: string; name_ko?: string; name_ja?: string };
export type PrintedPayment = Partial<Omit<Payment, 'status' | 'method'>> & { status?: string; method?: string };
export type PrintedChange = KitchenChange & PrintedLine;

/** What of a kitchen ticket to print: its changes, or the lines with these ids. */
export type PrintSelection = KitchenRevision | number[] | null;

export type LogoScope = 'store' | 'company';
export interface Logo {
  id?: number;
  url?: string;
  alt_text?: string;
}

/** The outlet's receipt design, receipt printer and print rules. */
export interface ReceiptProfile {
  store_id?: number;
  layout?: ReceiptLayout;
  printer?: ReceiptPrinter;
  print_rules?: PrintRules;
  offline_pending?: boolean;
}

/** The same as it holds for one document. */
export interface PrintProfile extends ReceiptProfile {
  /** The language of this copy. */
  print_language_override?: string;
  /** The order's memo stands before its items. */
  priority_order_memo?: Flag;
  printer_route?: {
    id?: string;
    name?: string;
    /** A ticket for each line. */
    print_separately?: Flag;
    /** And first one for the whole order. */
    print_total_order?: Flag;
  } | null;
  printer_device?: Partial<PrinterDevice> | null;
}

export interface ReceiptLayout {
  /** "80" when missing. */
  paper_width?: PaperWidth | string | number;
  /** Indonesian when missing. */
  language?: CopyLanguage | string;
  font_size?: FontSize;
  /** "receipt" is the layout's own `logo_data_url`. */
  logo_scope?: 'none' | 'receipt' | LogoScope;
  logo_data_url?: string;
  logo_alignment?: Alignment;
  header_alignment?: Alignment;

  // the outlet, where it differs from its record
  outlet_name?: string;
  outlet_address?: string;
  outlet_phone?: string;
  outlet_region?: string;
  outlet_postal_code?: string;
  outlet_description?: string;
  /** Name, address and phone stand exactly as stored, even when empty. */
  legacy_contact_override?: boolean;
  social_qr_data_url?: string;

  footer_text?: string;
  footer_text_id?: string;
  footer_text_en?: string;
  footer_text_zh?: string;
  footer_text_ko?: string;
  footer_text_ja?: string;

  show_table?: Flag;
  show_tax_breakdown?: Flag;
  service_charge_before_tax?: Flag;
  show_payment?: Flag;
  /** Only false hides amounts. */
  show_payment_amount?: Flag;
  /** Only false hides the order's time. */
  show_payment_date?: Flag;
  /** Anything but "detailed" shows only the instructions under each item of a bill or receipt. */
  item_layout?: 'detailed' | 'compact';

  /** These are the print template's to decide. */
  show_store_name?: Flag;
  show_address?: Flag;
  show_phone?: Flag;
  show_email?: Flag;
  show_customer?: Flag;
  show_cashier?: Flag;
  show_order_note?: Flag;
  templates?: { [name in TemplateName]?: TemplateFlags };
}

export type FontSize = 'small' | 'normal' | 'large';
export type Alignment = 'left' | 'center' | 'right';

export interface ReceiptPrinter {
  mode?: 'system' | 'lan';
  host?: string;
  port?: number;
  copies?: number;
  cut_paper?: Flag;
  sound_after_print?: Flag;
}
