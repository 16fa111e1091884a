/*
 * Builds the payment history of an order as markup: one card for each payment that wasn't deleted,
 * then the total paid. `render` lays the given text functions over plain ones, puts the payments
 * in order and hands each to `record`, which asks `methodName` and `pointsUsed` for its parts.
 * Figures pass through `amount` first, so sums and comparisons work on finite numbers. The total
 * comes from the order's `paid_total`, not from adding up the cards.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Order, Payment } from '../../../shared/records';
import { isOwnName } from '../../../shared/texts/given-names';

interface PaymentTexts {
  translate(text: string): string;
  formatMoney(amount: number): string;
  formatDate(time: number): string;
}

const STATES = ['paid', 'pending', 'void', 'refunded'];

const METHODS: Record<string, string | undefined> = {
  cash: 'Cash',
  card: 'Card',
  qris: 'QRIS',
  transfer: 'Transfer',
  points: 'Points',
  member_card: 'Member card',
};

const PLAIN: PaymentTexts = { translate: text => text, formatMoney: String, formatDate: String };

/** An order's payments, oldest first, and what they come to. */
export function render(order: Pick<Order, 'payments' | 'paid_total'>, given: Partial<PaymentTexts> = {}): Markup {
  // A function that is left out falls back to the plain one, but a key given as undefined would
  // replace it.
  const texts = { ...PLAIN, ...given };
  const tr = texts.translate;
  // `filter` makes a new array, so `sort` leaves the order's own list as it was. Payments of the
  // same time go by id.
  const payments = (order.payments ?? [])
    .filter(payment => !payment.delete_time)
    .sort((one, other) => madeAt(one) - madeAt(other) || one.id - other.id);
  const paid = amount(order.paid_total);
  const none = paid > 0 ? 'Payment breakdown is not available for this order.' : 'No payments recorded yet.';
  return html`<section class="order-payments">
    <h3>${tr('Payment history')}</h3>
    <div role="region" aria-label="${tr('Payment history')}">
      ${raw(payments.map((payment, index) => record(payment, index + 1, texts)))}
      ${raw(!payments.length && html`<p class="quiet">${tr(none)}</p>`)}
    </div>
    <p class="receipt-row strong"><span>${tr('Total paid')}</span><span>${texts.formatMoney(paid)}</span></p>
  </section>`;
}

function record(payment: Payment, number: number, texts: PaymentTexts): Markup {
  const { translate: tr, formatMoney, formatDate } = texts;
  const money = amount(payment.amount);
  const points = amount(payment.points_amount);
  // A status outside the list, such as "failed", gets the badge "Recorded".
  const state = STATES.find(known => known === payment.status) ?? 'recorded';
  // The card shows the time of payment first, whereas `madeAt` sorts by the time of creation
  // first, so the dates on the cards needn't ascend.
  const time = payment.paid_time || payment.create_time;
  return html`<article class="order-payment" data-payment-id="${payment.id}" data-payment-state="${state}">
    <p class="receipt-row">
      <span>${tr('Payment')} ${number} · ${raw(methodName(payment, tr))}</span>
      <strong>${formatMoney(money + points)}</strong>
    </p>
    <p class="order-payment-meta">
      ${raw(!!time && html`<span>${formatDate(time)}</span>`)}
      <span class="badge">${tr(state[0]!.toUpperCase() + state.slice(1))}</span>
    </p>
    ${raw(!!payment.payment_number && html`<p class="quiet" data-no-translate>${payment.payment_number}</p>`)}
    ${raw(!!payment.reference && html`<p class="quiet">${tr('Reference')}: <span data-no-translate>${payment.reference}</span></p>`)}
    ${raw(points !== 0 && html`<p class="quiet">${tr('Money')}: ${formatMoney(money)} · ${tr('Points')}: ${formatMoney(points)}${pointsUsed(payment)}</p>`)}
    ${raw(!!payment.offline_pending && html`<p class="quiet">${tr('Changes waiting for synchronization')}</p>`)}
  </article>`;
}

/** The name that the outlet gave its method, or the usual one. */
function methodName({ payment_method_name, method }: Payment, tr: PaymentTexts['translate']): Markup {
  // Only a name of the outlet's own escapes translation: "Cash" for the method `cash` equals the
  // usual label and is translated below.
  if (payment_method_name && payment_method_name !== METHODS[method] && isOwnName(payment_method_name))
    return html`<span data-no-translate>${payment_method_name}</span>`;
  return html`${tr(payment_method_name || (METHODS[method] ?? 'Other'))}`;
}

function pointsUsed({ points_used }: Payment): string {
  const points = amount(points_used);
  return points ? ` (${points})` : '';
}

function madeAt({ create_time, paid_time }: Payment): number {
  return amount(create_time || paid_time);
}

/**
 * Missing or unreadable values count as 0, and "12000" becomes 12000; negative amounts stay
 * negative.
 */
function amount(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : 0;
}
