/*
 * Decides whether an order in its present state may have a document of a given type. refusalOf
 * returns the reason against it, or false, and requireDocument throws that reason as an error.
 */
import { isPaidOrder } from '../../shared/printing/paid-order';
import type { Order } from '../../shared/records';
import { tr } from '../../shell/texts/language';
import { offlinePrintTitles } from './document-titles';

/** A kitchen ticket that takes a whole order back. */
export const KITCHEN_CANCELLATION = 'kitchen-cancellation';

/** Refuses a document that the order's state doesn't allow, with the reason. */
export function requireDocument(type: string, order: Order): void {
  const refusal = refusalOf(type, order);
  if (refusal) throw new Error(refusal);
}

function refusalOf(type: string, order: Order): string | false {
  const isCancellation = type === KITCHEN_CANCELLATION;
  // The cancellation ticket has no entry among the titles, so it is let through by name. hasOwn
  // keeps inherited names such as 'toString' from passing as types.
  if (!isCancellation && !Object.hasOwn(offlinePrintTitles, type)) return tr('Print document type is invalid.');

  const cancelled = order.status === 'cancelled';
  if (isCancellation)
    return (
      !(cancelled && order.cancellation?.changes?.length) && tr('A recorded cancellation is required for this ticket.')
    );
  if (type === 'void') return !cancelled && tr('Only cancelled orders have void tickets.');
  // Both documents meant for cancelled orders have returned by now; placed above them, this line
  // would refuse them too.
  if (cancelled) return tr('Cancelled orders cannot be printed.');

  const paid = isPaidOrder(order);
  if (type === 'receipt' || type === 'finance') return !paid && tr('Complete payment first.');
  if (type === 'bill') return paid && tr('Order is already fully paid.');
  if (type === 'kitchen') return !!order.kitchen_payment_required && !paid && tr('Complete payment first.');
  if (type === 'delivery')
    return order.channel !== 'delivery' && tr('Delivery tickets are only available for delivery orders.');
  if (type === 'pickup')
    return order.channel !== 'pickup' && tr('Pickup tickets are only available for pickup orders.');
  // Checker and label end up here: an order that isn't cancelled may have them, paid or not.
  return false;
}
