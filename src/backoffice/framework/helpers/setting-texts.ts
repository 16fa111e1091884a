/*
 * Turns codes from settings and records into words for people. Sales categories, platforms and
 * payment behaviours share one lookup and differ in what they say about an unknown code. These
 * labels and the two tables of titles and descriptions are given out in English as they stand,
 * while the badge of a key is translated here.
 */
import { html, type Markup } from '../../../shared/page/html';
import type { Epoch, Flag, ReasonCategory } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { titleCase } from '../../../shell/texts/name-text';

type Labels = Readonly<Record<string, string>>;

/**
 * Looks only at the table's own keys, so a code such as toString does not bring up an inherited
 * function. A missing key or an empty label goes to the fallback, which gets the code itself, or
 * an empty text for null and undefined.
 */
const labelIn = (labels: Labels, key: string | null | undefined, other: (key: string) => string): string =>
  (key && Object.hasOwn(labels, key) && labels[key]) || other(key ?? '');

const SALES_CATEGORIES: Labels = {
  dine_in: 'Dine in',
  pickup: 'Pick up',
  take_away: 'Take away',
  delivery: 'Delivery',
};

/**
 * A category outside the table is still shown, as its own code in title case.
 */
export const salesTypeCategoryLabel = (category: string): string => labelIn(SALES_CATEGORIES, category, titleCase);

/** Where else an outlet sells, in the order in which people choose. */
const salesPlatforms: Labels = {
  grabfood: 'GrabFood',
  gofood: 'GoFood',
  shopeefood: 'ShopeeFood',
  gokoo: 'Gokoo',
  comecome: 'ComeCome',
  custom: 'Custom platform',
};

/**
 * The fallback ignores the code: null, an empty text and an unknown platform all read as a direct
 * sale, so a new platform needs its entry in the table to be told apart.
 */
export const salesPlatformLabel = (platform: string | null | undefined): string =>
  labelIn(salesPlatforms, platform, () => 'Direct sale');

const PAYMENT_BEHAVIOURS: Labels = {
  cash: 'Cash / drawer',
  qris: 'QR payment',
  card: 'Card / EDC',
  transfer: 'Bank transfer',
  credit: 'On account',
  free: 'Complimentary',
  custom: 'Manual / custom',
  other: 'Other external',
};

export const paymentBehaviorLabel = (type: string): string => labelIn(PAYMENT_BEHAVIOURS, type, titleCase);

/** When somebody must say why, in the order of the settings. */
export const operationReasonCategories: readonly (readonly [key: ReasonCategory, title: string, about: string])[] = [
  [
    'complimentary',
    'Reason for gift / free bill',
    'Shown when a cashier completes a bill with the Free payment method.',
  ],
  ['cancel_item', 'Reasons for cancel product', 'Shown before a product is removed from the current ticket.'],
  ['discount', 'Reason for discount', 'Shown when a cashier applies a whole-order discount.'],
  ['cancel_checkout', 'Reasons for cancel checkout', 'Shown before the cashier clears a checkout in progress.'],
  ['cancel_order', 'Reason for cancel order', 'Shown before an unpaid saved order is cancelled.'],
  ['refund', 'Reason for refund', 'Shown before a cashier refunds a completed payment and reopens the bill.'],
];

/** What other systems may be allowed to do with a key. */
export const openApiScopeCopy: Readonly<Record<string, readonly [title: string, about: string]>> = {
  'company:read': ['Company profile', 'Read company identity, website, NPWP, currency, and time zone.'],
  'stores:read': ['Stores', 'Read company store locations and operating settings.'],
  'catalog:read': ['Catalog read', 'Read categories, items, variants, toppings, pictures, and recipes.'],
  'catalog:write': ['Catalog write', 'Create and update categories and items.'],
  'inventory:read': ['Inventory read', 'Read ingredient units, cost, and current stock.'],
  'inventory:write': ['Inventory write', 'Record stock in, out, adjustments, waste, and transfers.'],
  'orders:read': ['Orders read', 'Read sales-order totals, lines, and payment status.'],
  'orders:write': ['Orders write', 'Create retry-safe sales orders from another system.'],
};

/**
 * Being revoked comes first, so a revoked key that has also run out reads as revoked. A key
 * without an expiry, null or 0, does not run out. The device's clock decides, at the moment of
 * drawing.
 */
export function apiKeyStatus({ active, expires_time }: { active: Flag; expires_time?: Epoch | null }): Markup {
  if (!active) return html`<span class="badge bad">${tr('Revoked')}</span>`;
  const isExpired = !!expires_time && expires_time <= Date.now();
  return isExpired
    ? html`<span class="badge warn">${tr('Expired')}</span>`
    : html`<span class="badge good">${tr('Active')}</span>`;
}

/** An id for a new row of the delivery settings; several may be made within a millisecond. */
export function deliveryRowId(prefix: string): string {
  // The slice drops the leading "0." and keeps up to five base-36 characters. A random 0.5 is
  // "0.i" in base 36 and leaves just "i", so the length of an id is not fixed.
  return `${prefix}-${Date.now()}-${Math.random().toString(36).slice(2, 7)}`;
}
