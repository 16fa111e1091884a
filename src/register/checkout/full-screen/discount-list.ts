/*
 * Turns the discounts recorded on an order into rows and shows them in an overlay where they can
 * be taken off. The rows are worked out once, when the overlay opens; a remove button carries the
 * index of its row, and a click looks that row up again and turns it into a change of the bill.
 * Submitting the form asks for all discounts to go at once. Both ways end in `save`, which closes
 * the overlay when the change is made.
 */
import { Trash2 } from 'lucide';
import { alertLine } from '../../../shared/checkout/adjust-panel';
import { money, readAmount, sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { CheckoutAdjustment, Order } from '../../../shared/records';
import type { DiscountDetailRow } from './bill-summary';
import type { CheckoutReferenceContext } from './checkout-context';
import { type OverlayHandle, overlay, save } from './overlay';

type RemovableKind = Extract<CheckoutAdjustment, { action: 'remove_discount' }>['kind'];

/** A discount that can be taken off the bill; "all" stands for one that nobody can tell apart. */
export type ManagedDiscountRow = Partial<Pick<DiscountDetailRow, 'calculation' | 'value'>> & {
  kind: RemovableKind | 'all';
  name: string;
  amount: number;
};

export function managedDiscountRows(order: Order, policy = order.checkout_adjustments ?? {}): ManagedDiscountRow[] {
  const breakdown = order.discount_breakdown ?? [];
  const amountOf = (...kinds: string[]) =>
    money(sum(breakdown.filter(({ kind }) => kinds.includes(kind)).map(({ amount }) => readAmount(amount))));
  const rows: ManagedDiscountRow[] = [...wholeDiscount(order, policy, amountOf('whole')), ...partialDiscounts(order)];
  const ofMember = amountOf('member', 'birthday');
  // A member gets a row even when nothing was taken off, and a member or birthday amount gets one
  // even when the order has no member id.
  if (order.member_id || ofMember) rows.push({ kind: 'member', name: 'Member price', amount: ofMember });
  if (order.promotions?.length) rows.push({ kind: 'promotion', name: 'Promo', amount: amountOf('promotion') });
  const redeemed = order.vouchers?.length ? 'Voucher' : order.coupons?.length && 'Coupon';
  if (redeemed) rows.push({ kind: 'code', name: redeemed, amount: amountOf('code') });

  const total = order.discount_total;
  // Rows backed by a breakdown already have their amounts. Past this line there is a total that
  // either no row explains or no breakdown divides.
  if (!(total > 0) || (rows.length && breakdown.length)) return rows;
  // Without a breakdown a lone row must account for the whole total: a 10% discount with a total
  // of 5 is shown as 5, not as the sum of no entries.
  if (rows.length === 1) return [{ ...rows[0]!, amount: total }];
  return [{ kind: 'all', name: 'Recorded discount', amount: total }];
}

function wholeDiscount(
  { manual_discount_percent: percent }: Order,
  { whole_discount_fixed: fixed, whole_discount_name: name }: NonNullable<Order['checkout_adjustments']>,
  amount: number,
): ManagedDiscountRow[] {
  if (!(Number(percent) > 0) && !(Number(fixed) > 0)) return [];
  // A fixed amount wins over a percentage: with 5000 and 10 both set, the row says 5000.
  const how =
    Number(fixed) > 0
      ? ({ calculation: 'fixed', value: Number(fixed) } as const)
      : ({ calculation: 'percentage', value: Number(percent) } as const);
  return [{ kind: 'whole', name: name || 'Discount all', ...how, amount }];
}

/** One row for each percentage that lines have. */
function partialDiscounts({ lines, discount_breakdown = [] }: Order): ManagedDiscountRow[] {
  // Lines at 5, 5, 10 and none give two rows, 5 and 10. A missing percentage becomes NaN or 0,
  // which the filter drops.
  const percents = new Set(lines.map(line => Number(line.manual_discount_percent)).filter(percent => percent > 0));
  return [...percents].map(percent => {
    const parts = discount_breakdown.filter(({ kind, value }) => kind === 'partial' && Number(value) === percent);
    const amount = money(sum(parts.map(({ amount }) => readAmount(amount))));
    return { kind: 'partial', name: 'Partial discount', calculation: 'percentage', value: percent, amount };
  });
}

/** Lists the bill's discounts, to take them off one by one or all at once. */
export function discountList(context: CheckoutReferenceContext): OverlayHandle {
  const { order, tr } = context;
  // The buttons refer to these rows by position, so the array must stay as it is while the overlay
  // is open.
  const rows = managedDiscountRows(order);
  const redeemed = !!(order.vouchers?.length || order.coupons?.length);
  const list = rows.map((row, index) => listRow(row, index, redeemed, context));
  const handle = overlay(context, {
    title: 'Discount',
    kind: 'discount-list',
    body: html`<ul class="applied">${raw(list.length ? list : html`<li class="quiet">${tr('No discounts applied.')}</li>`)}</ul>`,
    bottom: html`${raw(alertLine)}<button type="submit" class="button danger"${raw(!rows.length && html` disabled`)}>${raw(icon(Trash2))}${tr('Clear Discount')}</button>`,
  });
  handle.form.addEventListener('submit', event => {
    event.preventDefault();
    void save(context, handle, { action: 'remove_discounts' });
  });
  handle.form.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-remove]');
    if (button) void save(context, handle, removal(rows[Number(button.dataset['remove'])]!));
  });
  return handle;
}

/** A redeemed code may depend on the discounts beside it. */
function listRow(
  row: ManagedDiscountRow,
  index: number,
  redeemed: boolean,
  { tr, idr, number = String }: CheckoutReferenceContext,
): Markup {
  const { kind, name, calculation, value, amount } = row;
  // The code itself stays removable, and so does "all", which takes everything off together
  // instead of pulling one discount from beside the code.
  const locked = redeemed && kind !== 'code' && kind !== 'all';
  const reason = locked && html` disabled title="${tr('Remove the redeemed code first.')}"`;
  return html`<li><span>${calculation === 'percentage' && `(${number(value!)}%OFF)`}${tr(name)}</span><strong>${idr(amount)}</strong>
    <button type="button" class="remove" data-no-translate data-remove="${index}" aria-label="${tr('Remove')} ${tr(name)}"${raw(reason)}>×</button></li>`;
}

function removal({ kind, value }: ManagedDiscountRow): CheckoutAdjustment {
  if (kind === 'all') return { action: 'remove_discounts' };
  // The percentage goes along for partial discounts alone, because several rows can share that
  // kind: the row for 5% sends `percent: 5` and leaves the lines at 10% out of the request.
  return { action: 'remove_discount', kind, ...(kind === 'partial' && { percent: value! }) };
}
