import type { PermissionAction, Resource } from '../../src/shared/records';
import { SHOWS_TOTALS } from '../../src/shared/sales-totals';
import { type Account, isActive, isOperator } from './accounts';
import type { Row } from './demo/demo-business';
import { ServiceError } from './service-error';

export function hasRight({ permissions }: Account, resource: Resource, action: PermissionAction = 'read'): boolean {
  const flag = permissions[resource]?.[action];
  return flag === true || flag === 1;
}

export function requireRight(account: Account, resource: Resource, action: PermissionAction): void {
  if (!hasRight(account, resource, action))
    throw new ServiceError(403, 'FORBIDDEN', 'Your role does not allow this. Ask a manager for access.');
}

/** Whoever may not see the turnover gets no figure that tells it, whatever else the role allows. */
export function requireTotals({ permissions }: Account, path: string): void {
  if (permissions.sales_totals?.read === false && SHOWS_TOTALS.test(path))
    throw new ServiceError(403, 'SALES_TOTALS_FORBIDDEN', 'Your role cannot view turnover or register totals.');
}

/** The outlet that a request names, as a number; refused when the person doesn't work there. */
export function requireStore({ stores }: Account, asked: unknown): number | undefined {
  if (asked === undefined || asked === null || asked === '') return undefined;
  const store = stores.find(({ id }) => id === Number(asked));
  if (!store) throw new ServiceError(403, 'OUTLET_FORBIDDEN', 'You do not work in this outlet.');
  return store.id;
}

/** The outlets whose rows a list has: the one that a request names, or all in which the person works. */
export function listedStores(account: Account, asked: unknown): number | number[] {
  return requireStore(account, asked) ?? account.stores.map(({ id }) => id);
}

/** Whether a row that belongs to no outlet is of a company in which the person works. */
export function isOwnCompany({ stores }: Account, { company_id }: Row): boolean {
  return stores.some(store => store.company_id === company_id);
}

/** Whether the outlet sells at all. */
export function requireOpenOutlet({ stores }: Account, store: number): void {
  const outlet = stores.find(({ id }) => id === store);
  if (outlet && !isActive(outlet))
    throw new ServiceError(409, 'OUTLET_CLOSED', 'This outlet is closed. Its owner can open it again.');
}

/** Only platform operators reach into other companies: the one that they name, or that of the outlet in which they are. */
export function companyFor({ user, signIn, stores }: Account, asked?: unknown): number {
  if (!isOperator(user)) return user.company_id;
  const chosen = stores.find(({ id }) => id === signIn.selected_store_id);
  return Number(asked) || chosen?.company_id || user.company_id;
}

/** Cashiers need an admin's approval for every price. */
export function mayChangePrices({ user, permissions }: Account): boolean {
  return user.role !== 'staff' && !!permissions.item_prices?.update;
}
