/*
 * Takes the payment dialog's row of action buttons apart and rebuilds it as two groups. Buttons
 * are matched to the tile tables purely by position, so the tables must follow the order in which
 * the dialog makes its buttons. Each button is moved and relabelled, not copied, which keeps the
 * handlers it already has. The caller places the returned groups on the board.
 */
import { region } from '../../../shared/checkout/payment-form';
import { html, nodesOf } from '../../../shared/page/html';
import type { CheckoutReferenceContext } from './checkout-context';

interface ActionTile {
  action: string;
  label: string;
  icon: string;
}

const tile = (action: string, label: string, icon: string): ActionTile => ({ action, label, icon });

/** The dialog's tiles, in the order in which it makes them. What they do, and when, is the dialog's. */
const TOOLS = [
  tile('print', 'Print bill', 'print'),
  tile('split', 'Split', 'split'),
  tile('refund', 'Refund', 'refund'),
  tile('fees', 'Extra Fee', 'fee'),
  tile('clear-discount', 'Clear Discount', 'delete'),
  tile('tip', 'Tip', 'tip'),
];
const DISCOUNTS = [
  tile('member-price', 'Member Price', 'member-price'),
  tile('whole-discount', 'Discount All', 'discount-all'),
  tile('partial-discount', 'Partial Discount', 'partial-discount'),
  tile('promo', 'Promo', 'promo'),
];
const OFFERS_AND_REWARDS = [
  tile('coupon', 'Coupon', 'coupon'),
  tile('voucher', 'Voucher', 'voucher'),
  tile('credit', 'Credit Sales', 'credit'),
  tile('points', 'Points', 'points'),
  tile('free', 'Free', 'free'),
];

/** Sorts the dialog's action tiles into two groups: tools beside the bill, and what changes its price below. */
export function groupActionTiles(
  form: Element,
  context: CheckoutReferenceContext,
): { tools: Element; discounts: Element } {
  // The children are copied into an array first, since the grid's own collection is live and
  // shrinks as buttons move out. Each shift takes the next button, so the tools must be named
  // before the discounts: the sixth button becomes "tip", the seventh "member-price".
  const grid = region(form, 'checkout-action-grid');
  const tiles = [...grid.children] as HTMLElement[];
  const named = (group: ActionTile[]) => group.map(tile => relabel(tiles.shift()!, tile, context));
  const tools = groupOf('checkout-reference-tools', region(form, 'checkout-member-card'), ...named(TOOLS));
  const spacer = nodesOf(html`<span class="checkout-action-spacer"></span>`);
  const discounts = groupOf('checkout-reference-discounts', ...named(DISCOUNTS), spacer, ...named(OFFERS_AND_REWARDS));
  grid.remove();
  return { tools, discounts };
}

/** Without an icon set the dialog's own icon stays. */
function relabel(
  button: HTMLElement,
  { action, label, icon }: ActionTile,
  context: CheckoutReferenceContext,
): HTMLElement {
  // The old icon is looked up before the button's content is replaced; afterwards it could no
  // longer be found.
  button.dataset['checkoutAction'] = action;
  const mark = context.icon ? nodesOf(context.icon(icon)) : button.querySelector('.icon');
  const caption = document.createElement('span');
  caption.textContent = context.tr(label);
  button.replaceChildren(...(mark ? [mark] : []), caption);
  return button;
}

export function groupOf(className: string, ...members: Node[]): HTMLElement {
  const group = document.createElement('div');
  group.className = className;
  group.append(...members);
  return group;
}
