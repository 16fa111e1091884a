import { beginCacheGenerationKeeping } from '../../shell/request/request-cache';

/** What an order doesn't change. */
const CATALOG = [
  ...['items:', 'categories:', 'variants:', 'options:', 'fees:', 'combos:', 'comboDetails:', 'itemBarcodes:'],
  ...['itemFees:', 'itemToppings:', 'cashierProfile:', 'salesTypes:', 'operationReasons:'],
  // These are good for some seconds: in a rush, each order would have the register read them again.
  ...['menuAccess:', 'seasonalPricing:', 'guestQr:', 'attendance:'],
];

interface Refreshed {
  refreshItems?: boolean;
  refreshCategories?: boolean;
  refreshModifiers?: boolean;
}

/** Forgets what was read of orders, tables and guests, which a change has overtaken. The catalog stays, unless asked. */
export function invalidatePosTransactionData({
  refreshItems = false,
  refreshCategories = false,
  refreshModifiers = false,
}: Refreshed = {}): void {
  const dropped = [
    ...(refreshItems ? ['items:', 'combos:'] : []),
    ...(refreshCategories ? ['categories:'] : []),
    ...(refreshModifiers ? ['variants:', 'itemToppings:'] : []),
  ];
  beginCacheGenerationKeeping(CATALOG.filter(prefix => !dropped.includes(prefix)));
}
