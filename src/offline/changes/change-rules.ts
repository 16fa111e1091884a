import type { ReplyAt } from '../../shared/requests/service';
import { createExpenseType, recordEntry } from './bookkeeping';
import type { ChangeReply, Fields, OfflineChange } from './change';
import type { Section } from './change-log';
import { adjustCheckout } from './checkout-adjustments';
import { changeMemberCard, giveGift, numberCard, topUp } from './member-changes';
import { addOrderLines, changeOrderLines } from './order-lines';
import {
  changeDeliveryStatus,
  changeKitchenStatus,
  changeOrderFields,
  changeOrderStatus,
  fireHeldItems,
  splitOrder,
} from './order-state';
import {
  changeComboPrices,
  changeItem,
  changeItemPrices,
  changePromotion,
  changeReservation,
  changeSeasonalPrice,
  changeTopping,
  createPromotion,
  createReservation,
  createSeasonalPrice,
  deleteSeasonalPrice,
} from './outlet-records';
import { payOrder } from './payments';
import { changeReceiptProfile, changeRegisterSettings } from './register-settings';
import { closeAlone, closeShift, openShift } from './register-shifts';

interface Rule {
  method: string;
  path: RegExp;
  /** What the device does at once. */
  apply(change: OfflineChange): Partial<ChangeReply<unknown>> | undefined;
  /** The parts of the register data that it may change. */
  touches: readonly Section[];
  /** Fills in what the service would choose, so that both come to the same. */
  complete?(body: Fields): void;
  /** Names the change of the same bill before it, so that the service can tell their order. */
  guarded?: boolean;
}

const ORDERS: Section[] = ['data.orders'];
const PAYMENTS: Section[] = ['data.orders', 'data.members', 'views.receivables'];
const MEMBERS: Section[] = ['data.members'];
const SHIFTS: Section[] = ['views.registerShifts'];
const BOOKS: Section[] = ['views.bookkeeping'];
const PROMOTIONS: Section[] = ['views.promotions'];

/**
 * The writes that the device may apply at once and send to the service later, in order; all others need the
 * service.
 */
export const offlineMutationRules: readonly Rule[] = [
  // placed bills
  rule('POST', '/api/orders/:id/lines', addOrderLines, ORDERS),
  rule('PATCH', '/api/orders/:id/lines', changeOrderLines, ORDERS),
  rule('POST', '/api/orders/:id/fire-all', fireHeldItems, ORDERS),
  rule('POST', '/api/orders/:id/split', splitOrder, ORDERS, { guarded: true }),
  rule('PATCH', '/api/orders/:id/checkout-adjustments', adjustCheckout, ORDERS, { guarded: true }),
  rule('POST', '/api/orders/:id/payments', payOrder, PAYMENTS),
  rule('PATCH', '/api/orders/:id', changeOrderFields, ORDERS),
  rule('PATCH', '/api/orders/:id/status', changeOrderStatus, ORDERS),
  rule('PATCH', '/api/kitchen/orders/:id/status', changeKitchenStatus, ORDERS),
  rule('PATCH', '/api/deliveries/:id', changeDeliveryStatus, ORDERS),

  // members
  rule('POST', '/api/members/:id/gifts', giveGift, MEMBERS),
  rule('POST', '/api/members/:id/topups', topUp, MEMBERS),
  rule('PUT', '/api/members/:id/card', changeMemberCard, MEMBERS, { complete: numberCard }),

  // the cashier's day
  rule('POST', '/api/resources/reservations', createReservation, ['data.reservations']),
  rule('PATCH', '/api/resources/reservations/:id', changeReservation, ['data.reservations']),
  rule('POST', '/api/register-shifts', openShift, SHIFTS),
  rule('PATCH', '/api/register-shifts/:id/close', closeShift, SHIFTS, { complete: closeAlone }),
  rule('POST', '/api/bookkeeping/entries', recordEntry, BOOKS),
  rule('POST', '/api/pos/bookkeeping/entries', recordEntry, BOOKS),
  rule('POST', '/api/bookkeeping/expenses', createExpenseType, BOOKS),

  // the menu and its prices
  rule('PATCH', '/api/resources/items/:id', changeItem, ['data.items']),
  rule('PATCH', '/api/resources/toppings/:id', changeTopping, ['data.toppings']),
  rule('PATCH', '/api/pos/items/:id/prices', changeItemPrices, ['data.items']),
  rule('PATCH', '/api/pos/combos/:id/prices', changeComboPrices, ['data.combos']),
  rule('POST', '/api/seasonal-prices', createSeasonalPrice, ['data.seasonalPrices']),
  rule('PATCH', '/api/seasonal-prices/:id', changeSeasonalPrice, ['data.seasonalPrices']),
  rule('DELETE', '/api/seasonal-prices/:id', deleteSeasonalPrice, ['data.seasonalPrices']),
  rule('POST', '/api/promotions', createPromotion, PROMOTIONS),
  rule('PATCH', '/api/promotions/:id', changePromotion, PROMOTIONS),

  // how the register works
  rule('PUT', '/api/cashier-profile', changeRegisterSettings, ['data.cashierProfile']),
  rule('PUT', '/api/receipt-profile', changeReceiptProfile, ['views.receiptProfile', 'data.cashierProfile']),
];

/** In an address, `:id` is negative when the device made the record. */
function rule<Method extends string, Address extends string>(
  method: Method,
  address: Address,
  /** Answers as the service will; nothing where that has no content. */
  apply: (change: OfflineChange) => NonNullable<ReplyAt<Method, Address>> | undefined,
  touches: readonly Section[],
  more: Pick<Rule, 'complete' | 'guarded'> = {},
): Rule {
  return { method, path: new RegExp(`^${address.replace(':id', '(-?\\d+)')}$`), apply, touches, ...more };
}

/** A write that may wait on the device. */
export interface RuledWrite {
  rule: Rule;
  path: string;
  /** The record that the path names; 0 when it names none. */
  id: number;
}

/** Nothing when the write needs the service. The query of its address doesn't matter. */
export function ruledWrite(method: string, url: string): RuledWrite | undefined {
  const path = pathOf(url) ?? '';
  for (const rule of offlineMutationRules) {
    const match = rule.method === method.toUpperCase() && rule.path.exec(path);
    if (match) return { rule, path, id: Number(match[1] ?? 0) };
  }
  return undefined;
}

export function offlineMutationAllowed(method: string, url: string): boolean {
  return ruledWrite(method, url) !== undefined;
}

function pathOf(url: string): string | undefined {
  try {
    const { origin, pathname } = new URL(url, location.origin);
    return origin === location.origin ? pathname : undefined;
  } catch {
    return undefined;
  }
}
