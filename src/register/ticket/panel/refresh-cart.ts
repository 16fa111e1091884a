import { isPhoneScreen } from '../../../shared/page/phone-screen';
import { lineKey, mergeLines } from '../../../shared/prices/cart-lines';
import type { CartLine } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { endPriceWait } from '../channel/ticket-sales-type';
import { cartPricingKey, requestCartPreview } from '../prices/cart-preview';
import { measuredQuantity } from '../prices/line-measures';
import { endEmptiedOrder } from '../ticket-in-hand';
import { syncCartMeta } from './ticket-header-fields';
import { paintCartPanel } from './ticket-panel';

/** Brings the ticket in order after a change, shows it and has it priced. A new line comes into view. */
export function refreshCart(): void {
  syncCartMeta();
  if (state.cart.length) endPriceWait();
  else endEmptiedOrder();
  mergeEqualLines();
  for (const line of state.cart) {
    const item = rowById(state.posData?.items, line.item_id);
    if (item) line.measureText = measuredQuantity(item, line.quantity);
  }
  if (state.cartPreview && state.cartPreview.key !== cartPricingKey()) state.cartPreview = null;
  const shown = $$('#cart-panel .ticket-line').length;
  paintCartPanel();
  if (state.cart.length > shown) showLastLine();
  void requestCartPreview();
}

/** A phone's cashier stays with the products, far from the ticket: there only its own list moves. */
function showLastLine(): void {
  const list = $('#cart-panel .cashier-ticket-scroll');
  if (list && isPhoneScreen()) list.scrollTop = list.scrollHeight;
  else $$('#cart-panel .ticket-line').pop()?.scrollIntoView({ block: 'nearest' });
}

/** The list and its lines stay the same objects: an open editor knows by them what it edits. */
function mergeEqualLines(): void {
  const others = state.cart.filter(line => !isTimed(line));
  const merged = mergeLines(others);
  if (merged.length === others.length) return;
  const quantities = new Map(merged.map(line => [lineKey(line), line.quantity]));
  const kept = state.cart.filter(line => {
    if (isTimed(line)) return true;
    const key = lineKey(line);
    const quantity = quantities.get(key);
    if (quantity === undefined) return false;
    line.quantity = quantity;
    return quantities.delete(key);
  });
  state.cart.splice(0, state.cart.length, ...kept);
}

/** Each guest has a session, which is billed by its line: equal ones would be charged as one. */
function isTimed({ item_id }: CartLine): boolean {
  return !!rowById(state.posData?.items, item_id)?.is_time_item;
}
