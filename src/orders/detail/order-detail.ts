/*
 * Reads one order, draws it as a wide dialog and decides which actions its footer offers.
 * `viewOrder` does the waiting; the functions below it build markup from the order they are given,
 * with `state` and the rights deciding what is shown. Being on the register or in the office
 * matters twice: costs show only in the office, while cancelling, refunding and paying are offered
 * only on the register. Closing and cancelling a paid order are bound here by id once the dialog
 * stands; the other footer buttons carry the order's id in a data attribute and get no listener
 * here.
 */
import { covers } from '../../shared/money/money';
import { wholeRounding } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import { includedTax, shownAmounts } from '../../shared/prices/included-tax';
import { isPaidOrder } from '../../shared/printing/paid-order';
import { countOf } from '../../shared/quantity';
import type { Order, OrderLine } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { androidPosHost } from '../../shell/android-host';
import { closeModal, modal, noteOpening } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { idr, number, stockNumber } from '../../shell/texts/money-text';
import { channelName, titleCase } from '../../shell/texts/name-text';
import { dateTime } from '../../shell/texts/store-time';
import { framework, offline, ticket, workspace } from '../../subsystems';
import { cancelOrder } from '../cancel-order';
import { paidOrderReopenButton } from '../reopen/reopen-button';
import { orderHistoryMarkup } from './order-history';
import { moneyAndPoints, paymentDescription } from './payment-description';
import { bindPaymentProof, paymentProofPanel, wantsPaymentProof } from './payment-proof';
import { orderStockConsumptionMarkup } from './stock-consumption';

/** Where the order is looked at decides what can be done with it: the register works, the office counts. */
const onRegister = () => state.route === 'pos' || androidPosHost();

/** Shows all that is known of an order. The bill that the cashier has in hand stays there. Fails when it can't be read. */
export async function viewOrder(orderId: number): Promise<void> {
  // Has to be taken before the first wait. The one check after both waits then covers them
  // together, and a late answer doesn't draw over what was opened meanwhile.
  const stillHere = noteOpening();
  const { data } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${orderId}`);
  // Everything below uses the normalized order, not `data`, so that the dialog, the cancellation
  // and the payment proof all see the same fields.
  const order = offline.normalizeOfflineOrder(data)!;
  const isProofWanted = await wantsPaymentProof(order);
  if (!stillHere()) return;
  const { id, order_number, channel, table_names, table_name, create_time } = order;
  const tables = table_names?.join(', ') || table_name || tr('No table');
  // On the register costs stay hidden even from someone who has the right to see them.
  const showsCosts = !onRegister() && can('cogs');
  modal({
    title: order_number,
    subtitle: [channelName(channel), tables, dateTime(create_time)].join(' · '),
    subtitleIsName: true,
    wide: true,
    body: html`<div class="order-detail"><div>${raw([
      paymentStatus(order),
      html`<ul class="detail-lines">${raw(order.lines.map(line => lineRow(line, showsCosts)))}</ul>`,
      reasons(order),
      orderHistoryMarkup(order),
      orderStockConsumptionMarkup(order),
      paymentProofPanel(order, isProofWanted),
    ])}</div>${raw(billSummary(order, showsCosts))}</div>`,
    footer: footer(order),
  });
  // The footer exists only after `modal` has drawn it, so listeners come last. The cancel button
  // is often not offered, hence the optional call.
  $('#close-order')!.addEventListener('click', () => closeModal());
  const cancel = $<HTMLButtonElement>('#cancel-paid-order');
  // Passing the order along spares `cancelOrder` a second read, since its id is the one asked for.
  cancel?.addEventListener('click', () => void cancelOrder(id, cancel, order));
  // The callback opens the details anew, so that they are read again from the service.
  bindPaymentProof(order, () => viewOrder(id));
}

/**
 * The badge follows the amounts, except that a cancelled order stays cancelled whatever was paid.
 * Where `covers` finds the total not reached, 12_000 of 36_000 gives 'partially_paid' and 0 gives
 * 'unpaid'. The local `state` hides the imported one inside this function.
 */
function paymentStatus({ status, paid_total, grand_total }: Order): Markup {
  const paid = Number(paid_total || 0);
  const isPaid = covers(paid, Number(grand_total || 0));
  const state = status === 'cancelled' ? status : isPaid ? 'paid' : paid > 0 ? 'partially_paid' : 'unpaid';
  return html`<p class="detail-status"><span>${tr('Payment status')}</span>${raw(framework.statusBadge(state))}</p>`;
}

function lineRow(line: OrderLine, showsCosts: boolean): Markup {
  const { item_name, is_custom, category_name, option_name, variant_name, toppings = [], notes } = line;
  // Absent parts come out as false, undefined or empty text and are filtered out, so the separator
  // never stands next to nothing. 'default_sku_name' is a marker for an option without a name of
  // its own and isn't shown.
  const details = [
    is_custom && tr('Custom item'),
    category_name,
    option_name !== 'default_sku_name' && option_name,
    variant_name,
    toppings.map(({ name }) => name).join(', '),
    ticket.orderLineMeasureFromSnapshot(line),
    notes,
  ].filter(Boolean);
  // Only a missing cost is left out; a cost of 0 is known and shown.
  const cost =
    showsCosts && line.cogs_total !== undefined && html`<small>${tr('COGS')} ${idr(line.cogs_total)}</small>`;
  return html`<li><b>${stockNumber(countOf(line))}×</b><div data-no-translate><strong>${item_name}</strong>${raw(!!details.length && html`<p>${details.join(' · ')}</p>`)}${raw(cost)}</div><span>${idr(line.line_total)}</span></li>`;
}

function reasons({ operation_reasons = [] }: Order): Markup | undefined {
  if (!operation_reasons.length) return undefined;
  const rows = operation_reasons.map(({ category, reason_name, details }) => {
    const text = [reason_name, details?.cancellation_reason].filter(Boolean).join(' · ');
    return html`<div class="story-row"><strong>${titleCase(category)}</strong><span data-no-translate>${text}</span></div>`;
  });
  return html`<section class="order-story"><h3>${tr('Recorded reasons')}</h3>${raw(rows)}</section>`;
}

function billSummary(order: Order, showsCosts: boolean): Markup {
  // Translates the name itself, so callers pass it in English; the value must already be
  // formatted.
  const row = (name: string, value: string, mark = '', note = '') =>
    html`<div class="receipt-row ${mark}"><dt>${tr(name)}${note}</dt><dd>${value}</dd></div>`;
  const { cogs_total, net_sales, gross_profit, gross_margin_percent, tip_total, rounding_adjustment } = order;
  // `isAll` marks the tax row itself as included; `part` is the included share that needs its own
  // row. A tax of 990 with 990 included takes the first way, 1_060 with 990 included the second.
  const { isAll, part } = includedTax(order);
  const included = isAll ? ` · ${tr('Included')}` : '';
  // Each figure is checked for undefined, not for 0, so a gross profit of 0 still gets its row.
  const costs = showsCosts && [
    net_sales !== undefined && row('Net item sales', idr(net_sales)),
    cogs_total !== undefined && row('COGS', idr(cogs_total)),
    gross_profit !== undefined && row('Gross profit', `${idr(gross_profit)} · ${number(gross_margin_percent)}%`),
  ];
  // Subtotal, discount, tax and other fees keep their rows even at 0, while tip and rounding
  // appear only when they aren't 0. The discount is stored as a positive sum and negated here.
  // Rounding is worked out against the amounts as shown, not printed as stored.
  return html`<section class="bill-summary"><h3>${tr('Bill summary')}</h3><dl>${raw([
    row('Subtotal', idr(order.subtotal)),
    row('Discount', idr(-Number(order.discount_total))),
    row('Tax', idr(order.tax_total), '', included),
    !!part && row('Tax included in prices', idr(part), 'minor'),
    row('Other fees', idr(order.fee_total)),
    !!Number(tip_total) && row('Tip', idr(tip_total)),
    !!Number(rounding_adjustment) && row('Rounding', idr(wholeRounding(rounding_adjustment, shownAmounts(order)))),
    ...(costs || []),
    row('Total', idr(order.grand_total), 'strong'),
    row('Paid', idr(order.paid_total)),
    ...order.payments.map(paymentRow),
  ])}</dl></section>`;
}

/** What was given back stays on the bill, marked as such. */
function paymentRow(payment: Order['payments'][number]): Markup {
  const { amount, points_amount, points_used, status } = payment;
  // Points count towards what the payment covered: 30_000 in money and 6_000 in `points_amount`
  // show as 36_000. `points_used` steps in only when `points_amount` is null or undefined, not
  // when it is 0.
  const value = Number(amount) + Number(points_amount ?? points_used ?? 0);
  const returned = status === 'refunded' && framework.statusBadge('refunded');
  const text = [paymentDescription(payment), moneyAndPoints(payment)].filter(Boolean).join(' · ');
  return html`<div class="receipt-row minor ${returned && 'returned'}"><dt data-no-translate>${text} ${raw(returned)}</dt><dd>${idr(value)}</dd></div>`;
}

function footer(order: Order): Markup {
  const { id, status, channel, paid_total, grand_total } = order;
  // Ids above 0 belong to orders that the service has saved; others can be neither paid nor
  // refunded from here.
  const [isHere, isOnline, isSaved] = [onRegister(), !state.offlineMode.active, id > 0];
  const isCancelled = status === 'cancelled';
  const button = (attributes: Markup, label: string, look = '') =>
    html`<button type="button" class="button ${look}" ${raw(attributes)}>${label}</button>`;
  const mayCancel = isHere && can('orders', 'update') && !isCancelled;
  // A given-away order has a `paid_total` of 0 as well, so the sum alone doesn't prove that an
  // order is unpaid.
  const isUnpaid = isSaved && !Number(paid_total) && !isPaidOrder(order);
  const hasPaid = order.payments.some(payment => payment.status === 'paid');
  // Mirrors the last refusal in `cancelOrder`: a paid order without a server id would be turned
  // away there, so the button isn't offered.
  const isPaidCancel = ticket.cancellationHasPayment(order) && workspace.cancellationServerOrderId(order) !== null;
  const approval = tr(state.boot?.user.role === 'admin_store' ? 'Admin approval' : 'Admin PIN');
  // An order with a total of 0 never asks for payment, because 0 is not below 0.
  const mayPay =
    isHere && isSaved && can('payments', 'create') && !isCancelled && Number(paid_total || 0) < grand_total;
  // Close and print have no condition. An invoice can be emailed from the office for any order the
  // service knows, but on the register only once the order is paid.
  return html`${raw([
    paidOrderReopenButton(order),
    button(html`id="close-order"`, tr('Close')),
    mayCancel && isUnpaid && button(html`data-cancel-order="${id}"`, tr('Cancel order'), 'danger'),
    isHere &&
      isOnline &&
      can('payments', 'update') &&
      hasPaid &&
      button(html`data-refund-payment-order="${id}"`, tr('Refund payment')),
    mayCancel &&
      isPaidCancel &&
      button(html`id="cancel-paid-order"`, `${tr('Cancel paid order')} · ${approval}`, 'danger'),
    isOnline &&
      (isSaved || workspace.cancellationServerOrderId(order) !== null) &&
      (!isHere || isPaidOrder(order)) &&
      button(html`data-email-order="${id}"`, tr('Email invoice')),
    button(html`data-print-order="${id}"`, tr('Print order…')),
    mayPay &&
      button(
        html`data-pay-order="${id}"`,
        tr(channel === 'delivery' ? 'Record delivery payment' : 'Take payment'),
        'primary',
      ),
  ])}`;
}
