/*
 * Answers the requests of a register that loads its data again, out of the page's own `state`.
 * `registerReads` makes one answer for each address, and `answerRegister` passes them to
 * `answerRequests` beside the test's own.
 */
import type { TestContext } from 'node:test';
import type { PosData } from '../../src/shared/records';
import { state } from '../../src/shell/state';
import { type Answers, answerRequests } from './main-page';

const RESOURCES = [
  'items',
  'categories',
  'variants',
  'options',
  'toppings',
  'fees',
  'combos',
  'members',
  'reservations',
] as const;

/** What a register reads to draw its view anew: the service has the same rows as the page, and those that a test adds. */
function registerReads(more: Partial<PosData> = {}): Answers {
  // A function, so that `state.posData` is read at each request and changes made during the test
  // are seen. Fields in `more` win over it. `posData` must be set before the first read that uses
  // it.
  const known = (): PosData => ({ ...state.posData!, ...more });
  const reads: Record<string, () => unknown> = {
    'cashier-profile': () => known().cashierProfile,
    'cashier-options': () => ({ salesSettings: known().salesSettings, paymentMethods: known().paymentMethods }),
    'pos-tables': () => ({ tables: known().tables, table_groups: known().tableGroups }),
    'sales-types': () => known().salesTypes,
    orders: () => known().orders,
    'temporary-guest-qr/config': () => known().guestQrConfig ?? { enabled: false, recent: [] },
    'features/operation_reasons': () => known().operationReasons ?? [],
    'attendance/me': () => null,
    'catalog/item-barcodes': () => known().itemBarcodes ?? [],
    'catalog/combo-details': () => known().combos.map(combo => ({ barcodes: [], fee_ids: [], ...combo })),
    'menu-access': () => known().items.map(({ id }) => id),
  };
  for (const list of RESOURCES) reads[`resources/${list}`] = () => known()[list];
  // Wraps each result as `{ data }`, so `orders` becomes `GET /api/orders`. The access reply below
  // has another shape, with `bootstrap` at the top, and is therefore added by itself.
  const answers = Object.entries(reads).map(([name, read]) => [`GET /api/${name}`, () => ({ data: read() })]);
  return { 'GET /api/pos-access': () => ({ bootstrap: state.boot }), ...Object.fromEntries(answers) };
}

/** Like `answerRequests`, for a register that draws itself anew meanwhile. */
export function answerRegister(
  t: TestContext,
  answers: Answers,
  more?: Partial<PosData>,
): ReturnType<typeof answerRequests> {
  return answerRequests(t, answers, registerReads(more));
}
