/** What the app may read from the service for the register. */
const FIXED = new Set([
  '/api/bootstrap',
  '/api/pos-access',
  '/api/pos-tables',
  '/api/cashier-options',
  '/api/cashier-profile',
  '/api/menu-access',
  '/api/sales-types',
  '/api/sales-settings',
  '/api/orders',
  '/api/register-shifts',
  '/api/register-shift-summary',
  '/api/qr-approvals',
  '/api/catalog/item-barcodes',
  '/api/catalog/item-fees',
  '/api/catalog/item-toppings',
  '/api/features/operation_reasons',
  '/api/temporary-guest-qr/config',
  '/api/seasonal-prices',
  '/api/attendance/me',
  '/api/resources/reservations',
  '/api/resources/members',
  '/api/resources/items',
  '/api/resources/categories',
  '/api/resources/variants',
  '/api/resources/options',
  '/api/resources/fees',
  '/api/resources/combos',
  '/api/resources/stores',
]);

/**
 * Counted as readable only when the caller passes `finance` as true.
 */
const FINANCE = new Set(['/api/pos/bookkeeping', '/api/pos/reports/sales']);

/**
 * Both anchors make the whole path count. An id has 1 to 16 digits and no leading zero:
 * `/api/orders/12` and `/api/combos/5/items` match, `/api/orders/012` and `/api/combos/5` don't.
 */
const ONE_RECORD = /^\/api\/(orders\/[1-9]\d{0,15}|combos\/[1-9]\d{0,15}\/(items|fees|barcodes))$/;

/**
 * Paths are compared exactly, so a trailing slash or a query string makes the answer false.
 */
export function isReadablePath(path: string, finance: boolean): boolean {
  return FIXED.has(path) || ONE_RECORD.test(path) || (finance && FINANCE.has(path));
}
