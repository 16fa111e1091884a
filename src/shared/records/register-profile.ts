import type { Flag } from './values';

/** How the registers of an outlet work and print. A missing switch is off unless its comment says otherwise. */
export interface CashierProfile {
  store_id?: number;
  behavior: RegisterBehavior;
  printers: OutletPrinters;
  print_rules: PrintRules;
  /** Where a single printer stood before there could be several. */
  printer?: Pick<PrinterDevice, 'paper_width'>;
  /** The cashier print template has its checker copy on. Never sent. */
  checker_mode?: boolean;
  offline_pending?: boolean;
}

export interface RegisterBehavior {
  // selling
  business_model?: 'restaurant' | 'quick_service';
  /** The sale view opens as the catalog, ready to search. */
  quick_order?: boolean;
  /** Views of the tool rail; a missing one is shown. */
  quick_modes?: Partial<Record<'sold_out' | 'reservations' | 'seasonal' | 'bookkeeping', boolean>>;
  select_first_variant_by_default?: boolean;
  /** The item dialog offers print labels. */
  print_label?: boolean;
  /** The order's note stands before its lines. */
  priority_order_memo?: boolean;
  /** Only false makes items without stock count as sold out. */
  allow_negative_inventory?: boolean;
  birthday_prompt_enabled?: boolean;

  // checking out
  auto_checkout_enabled?: boolean;
  auto_checkout_modes?: Partial<Record<'dine_in' | 'takeaway' | 'delivery' | 'pickup', boolean>>;
  open_new_order_after_checkout?: boolean;
  delivery_payment_proof_enabled?: boolean;

  // the cash drawer
  /** On when missing. */
  open_cash_drawer_after_cash_payment?: boolean;
  cash_drawer_payment_mode?: 'cash' | 'all';
  /** 2 or 5; 2 when missing. */
  cash_drawer_pin?: number;
  /** 50, 100 or 200; 50 when missing. */
  cash_drawer_pulse_ms?: number;

  // the device
  auto_lock?: boolean;
  offline_mode_allowed?: boolean;
}

export interface PrintRules {
  // what prints by itself
  auto_cashier_bill_after_place?: boolean;
  /** The unpaid bill, when checkout opens. */
  auto_order_bill_after_place?: boolean;
  auto_item_label_after_place?: boolean;
  auto_kitchen_ticket_after_approval?: boolean;
  auto_customer_bill_after_checkout?: boolean;
  auto_finance_bill_after_checkout?: boolean;
  /** For the service alone: what a register prints by itself, the kitchen gets either way. */
  auto_void_bill?: boolean;
  print_two_topup_copies?: boolean;

  // how it prints
  print_two_language_copies?: boolean;
  print_language_primary?: PrintLanguage;
  print_language_secondary?: PrintLanguage;
  /** Blank paper after every print, 0 to 100; 40 when missing. */
  paper_footer_mm?: number;
  ticket_print_preview?: boolean;
}

/** "profile" is the language of the outlet's print template. */
export type PrintLanguage = 'profile' | 'id' | 'en' | 'zh-CN' | 'ko' | 'ja' | 'bilingual' | 'multilingual';

export interface OutletPrinters {
  /** Each physical printer once. */
  devices?: PrinterDevice[];
  /** Receipts, bills and checker copies. */
  lobby: PrintPlan[];
  kitchen: PrintPlan[];
  label: PrintPlan[];
  /** Made by the service; registers keep them as they are. */
  kitchen_option_routes?: PrintPlan[];
}

export interface PrinterDevice {
  id: string;
  name: string;
  type: PrinterType;

  /** IPv4 address of a LAN printer; empty otherwise. */
  host?: string;
  port?: number;
  /** USB device id, Bluetooth address or "sunmi:internal". */
  device_id?: string;
  vendor_id?: number | null;
  product_id?: number | null;

  paper_width?: PaperWidth;
  sound_after_print?: Flag;

  // stickers
  label_size?: '40x30' | '60x40' | '50x20';
  printer_language?: 'escpos' | 'tspl' | 'zpl' | 'cpcl' | 'system';
  label_dpi?: number;
  label_gap_mm?: number;
}

export type PrinterType = 'lan' | 'usb' | 'bluetooth' | 'builtin' | 'system';

/** Millimetres, as text. */
export type PaperWidth = '57' | '58' | '76' | '80' | '110' | '112';

/** What prints where: a copy of its printer's fields, and the job. */
export interface PrintPlan extends PrinterDevice {
  /** The printer; `id` is the plan's own. */
  printer_id?: string;
  plan_name?: string;
  copies?: number;
  /** Whether the paper is cut after a report; true when missing. */
  cut_paper?: Flag;

  // kitchen plans; without any ids they take every line
  item_ids?: number[];
  /** With their sub-categories. */
  category_ids?: number[];
  variant_ids?: number[];
  option_ids?: number[];
  /** One ticket for each line. */
  print_separately?: Flag;
  /** And one for the whole order. */
  print_total_order?: Flag;
}
