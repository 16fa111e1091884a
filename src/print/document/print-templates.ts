/*
 * Holds the default options of three print templates and turns stored settings into what one
 * document shows. templateFlags picks the template by document type, and effectiveLayout applies
 * its flags to a copy of the outlet's layout, overruling the switches stored there. PrintCopy
 * calls both and keeps the results for the code that composes the paper.
 */
import { deepCopy } from '../../shared/deep-copy';
import type { Flag } from '../../shared/records';
import { isSupported } from './print-language';
import type { ReceiptData, ReceiptLayout } from './receipt-data';

/** What each print template shows until somebody sets it up. */
export const TEMPLATE_OPTIONS = {
  lobby: {
    font_scale: 100,
    logo: true,
    store_name: true,
    order_number: true,
    address: false,
    contact: false,
    customer: false,
    bilingual: false,
    large_font: false,
    large_item_font: false,
    hide_prices_on_bill: false,
    ordered_date: true,
    quantity_first: false,
    category_subtotal: false,
    checker: false,
    unit_price: false,
    after_discount: true,
    discount_details: false,
    paid_status: false,
    delivery: false,
    guests: false,
    cashier: false,
    waiter: false,
    memo: false,
    category_summary: false,
    subcategory_summary: false,
    member: false,
    write_off: false,
    rounding: false,
    cancellation: false,
    payment_date: true,
    print_time: false,
    paid_amount: true,
    print_count: false,
    footer: true,
    order_status: true,
  },
  kitchen: {
    font_scale: 100,
    logo: false,
    store_name: false,
    order_number: true,
    customer: false,
    bilingual: false,
    large_font: false,
    large_item_font: false,
    guests: false,
    waiter: true,
    memo: false,
    category: false,
  },
  checker: {
    font_scale: 100,
    logo: false,
    bilingual: false,
    large_item_font: false,
    quantity_first: true,
    copies: 1,
    mark_items: false,
    show_prices: false,
  },
} as const;

export type TemplateName = keyof typeof TEMPLATE_OPTIONS;

type Templates = typeof TEMPLATE_OPTIONS;
type TemplateOption = keyof Templates['lobby'] | keyof Templates['kitchen'] | keyof Templates['checker'];

/**
 * The options of one print template. A missing one is off, except for the order's number and date, the footer and
 * amounts after discount: only false switches these off.
 */
export type TemplateFlags = Partial<Record<Exclude<TemplateOption, 'font_scale' | 'copies'>, Flag>> & {
  font_scale?: number | string | null;
  /** Checker copies a print, 1 to 3. */
  copies?: number;
};

/**
 * A QR request takes the checker template when its document is marked so, and the lobby template
 * otherwise.
 */
function isCheckerForm({ document }: ReceiptData): boolean {
  return document.type === 'checker' || (document.type === 'qr-request' && !!document.checker);
}

function isForKitchen({ document }: ReceiptData): boolean {
  return document.type === 'kitchen' || document.type === 'void';
}

/** The print template of a document's destination. */
export function templateFlags(data: ReceiptData): TemplateFlags {
  const stored = data.profile?.layout?.templates;
  // Checker options merge one by one: the defaults, then the lobby's bilingual setting, then the
  // checker's own, which wins.
  if (isCheckerForm(data))
    return { ...TEMPLATE_OPTIONS.checker, bilingual: !!stored?.lobby?.bilingual, ...stored?.checker };
  const destination = isForKitchen(data) ? 'kitchen' : 'lobby';
  // Nothing merges here: a stored template replaces the defaults whole. A stored lobby of just {
  // logo: true } leaves store_name undefined and so off, although its default is true.
  return stored?.[destination] ?? TEMPLATE_OPTIONS[destination];
}

/** The outlet's layout, with what the document's template decides. */
export function effectiveLayout(data: ReceiptData, languageOverride?: string | null): ReceiptLayout {
  const flags = templateFlags(data);
  // The layout is copied before anything is assigned, so the stored profile stays as it was for
  // the next document.
  const stored = data.profile?.layout;
  // Its pictures are long texts; only the templates are records of their own.
  const layout: ReceiptLayout = { ...stored, templates: deepCopy(stored?.templates ?? {}) };
  const copyLanguage = data.profile?.print_language_override;
  // The caller's language comes first, then the profile's override, then the layout's. An
  // unsupported override is skipped rather than refused.
  layout.language = [languageOverride, copyLanguage].find(isSupported) ?? layout.language ?? 'id';
  layout.font_size = flags.large_font ? 'large' : (layout.font_size ?? 'normal');
  layout.show_order_note = !!flags.memo;
  // The logo switch outranks the stored scope both ways: off gives 'none', and on turns a missing
  // scope or 'none' into 'store', while 'receipt' stays.
  if (!flags.logo) layout.logo_scope = 'none';
  else if (!layout.logo_scope || layout.logo_scope === 'none') layout.logo_scope = 'store';

  // Kitchen papers return early, so the address, phone, customer and cashier settings stay as
  // stored. The store's name needs the logo switch as well as its own.
  if (isForKitchen(data)) {
    layout.show_store_name = !!flags.logo && !!flags.store_name;
    return layout;
  }
  // The checker defaults lack these options, so a checker form turns them off here unless its
  // stored template has them.
  layout.show_store_name = !!flags.store_name;
  layout.show_address = !!flags.address;
  layout.show_phone = !!flags.contact;
  layout.show_email = !!flags.contact;
  layout.show_customer = !!flags.customer;
  layout.show_cashier = !!flags.cashier;
  return layout;
}
