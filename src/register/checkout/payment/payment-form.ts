/*
 * Renders the payment form for one bill from its terms, the payer and the method chosen at the
 * start. paymentForm joins three sections: the ticket, the controls with their detail parts, and
 * the amount with its keypad. The code only returns markup and binds no events; the dialog finds
 * the results by class, field name and data attribute, so renaming one of these breaks its
 * handlers. Finished markup goes in through raw, while plain values such as names and notes do
 * not.
 */
import { methodIcon } from '../../../shared/checkout/payment-form';
import { sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import { keySign } from '../../../shared/page/key-sign';
import { countOf } from '../../../shared/quantity';
import type { MemberCardAccount, OrderLine, PaymentMethod, ReceivableAccount } from '../../../shared/records';
import { decimalInput } from '../../../shared/screen/fields';
import { initials } from '../../../shared/texts/initials';
import { tr } from '../../../shell/texts/language';
import { idr, number, stockNumber } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { controlIcon } from '../../frame/control-icons';
import { billFace } from '../../ticket/open-bill';
import { placedLineName } from '../../ticket/placed-line-name';
import type { Payer } from './payer';
import { PAYMENT_ACTIONS } from './payment-actions';
import type { PaymentTerms } from './payment-terms';

/** Parts of the form that belong to some methods or members only. */
export type DetailPart =
  'payer' | 'balances' | 'card' | 'account' | 'reason' | 'points' | 'reference' | 'split-note' | 'note';

/**
 * The buttons are drawn in this order: three digits and an action, three times over, then the last
 * three keys. Each entry becomes a data-checkout-key; the click handler passes it to typeKey,
 * except pay, which clicks the confirm button instead.
 */
const KEYS = ['1', '2', '3', 'back', '4', '5', '6', 'clear', '7', '8', '9', 'pay', '0', '.', '00'];
const KEY_NAMES: Record<string, string> = { back: 'Backspace', clear: 'Clear amount', pay: 'Pay' };

/** The payment of one bill. The checkout's panels arrange its regions and find them by their class names. */
export function paymentForm(terms: PaymentTerms, payer: Payer, chosen: PaymentMethod | null): Markup {
  // JSON.stringify(undefined) gives undefined and not a string, so missing settings are written as
  // the text null.
  const settings = JSON.stringify(terms.options.paymentMethods ?? null);
  // The active tile is found by identity, so chosen must be the very object from terms.methods; a
  // copy with the same key would leave every tile unpressed. With null, no tile starts active.
  return html`<form id="payment-form" novalidate data-payment-settings="${settings}"
    data-order="${terms.order.id}" data-order-version="${terms.order.update_time}" data-order-face="${billFace(terms.order)}">
    <section class="checkout-ticket">${raw(ticketColumn(terms))}</section>
    <section class="checkout-controls">
      <input type="hidden" name="method_key" value="${chosen?.key}">
      ${raw(memberCard(terms))}
      ${raw(summary(terms))}
      <div class="checkout-action-grid">${raw(actionTiles(terms))}</div>
      <fieldset class="checkout-split-panel" hidden>
        <legend>${tr('Split bill payment')}</legend>
        ${raw(labelled('People sharing the remaining balance', html`<input type="number" name="split_people" min="1" max="100" step="1" value="${Math.max(1, terms.people)}">`))}
      </fieldset>
      ${raw(details(terms, payer))}
      <div class="checkout-method-tiles">${raw(terms.methods.map(method => methodTile(terms, method, method === chosen)))}</div>
    </section>
    <section class="checkout-payment-side">${raw(paymentSide(terms))}</section>
  </form>`;
}

function ticketColumn({ order }: PaymentTerms): Markup {
  const { order_number, table_name, channel, guest_count, member_name, lines, grand_total } = order;
  // An empty table name counts as none because of ||, and the channel's name is shown instead.
  const place = table_name || channelName(channel);
  // This adds up quantities, not lines: two lines with quantities 2 and 1 count as 3 products.
  const count = number(sum(lines.map(({ quantity }) => Number(quantity))));
  return html`<header><h3 data-no-translate>${order_number}</h3>
      <p>${place} · ${guest_count || 1} ${tr('people')}</p>
      <p>${raw(memberText(member_name))}</p></header>
    <ul>${raw(lines.length ? lines.map(lineRow) : html`<li class="quiet">${tr('No items')}</li>`)}</ul>
    <footer><span>${count} ${tr('Products')}</span><strong>${idr(grand_total)}</strong></footer>`;
}

function memberText(name: string | undefined): Markup {
  return name ? html`<span data-no-translate>${name}</span>` : html`${tr('Walk-in customer')}`;
}

function lineRow(line: OrderLine & { name?: string; total?: number }): Markup {
  const { notes, quantity, line_total, total, unit_price } = line;
  // The first amount that is neither null nor undefined wins, so a line_total of 0 is shown as 0
  // and is not replaced by unit_price times quantity.
  return html`<li>${raw(placedLineName(line))}${raw(!!notes && html`<small data-no-translate>${notes}</small>`)}
    <span class="figure">×${stockNumber(countOf(line))}</span>
    <span class="figure">${idr(line_total ?? total ?? unit_price * quantity)}</span></li>`;
}

/**
 * Attaching a member needs both an adjustable bill and the right to read members; without either
 * the button is drawn disabled. Whether a member is attached goes by member_id, not by the name.
 */
function memberCard({ order, adjustable, canReadMembers }: PaymentTerms): Markup {
  const { member_id, member_name } = order;
  const mark = member_id
    ? html`<span class="member-initials" data-no-translate>${initials(member_name)}</span>`
    : controlIcon('member');
  const name = member_id ? html`<span data-no-translate>${member_name}</span>` : html`<span>+ ${tr('Member')}</span>`;
  return html`<button type="button" class="button checkout-member-card"${raw(!(adjustable && canReadMembers) && html` disabled`)}>
    ${raw(mark)}${raw(name)}
    <small>${tr(member_id ? 'Member pricing active' : 'Attach customer for member price')}</small>
  </button>`;
}

function summary({ order }: PaymentTerms): Markup {
  const rows: [string, number][] = [
    ['Subtotal', order.subtotal],
    ['Total', order.grand_total],
    ['Already paid', Number(order.paid_total || 0)],
  ];
  return html`<dl class="checkout-summary">${raw(rows.map(([label, amount]) => html`<div><dt>${tr(label)}</dt><dd>${idr(amount)}</dd></div>`))}</dl>`;
}

/**
 * Draws one tile for each payment action. The dialog looks up each of them by name and expects to
 * find it, so an action that is off must be drawn disabled and not left out. isOff is asked once,
 * while drawing; an action without it stays enabled.
 */
function actionTiles(terms: PaymentTerms): Markup[] {
  return PAYMENT_ACTIONS.map(({ name, label, icon, tone, isOff }) => {
    const off = isOff?.(terms) && html` disabled`;
    return html`<button type="button" class="button${tone && ` checkout-action-${tone}`}" data-payment-action="${name}"${raw(off)}>
      ${raw(controlIcon(icon))}<span>${tr(label)}</span></button>`;
  });
}

function details(terms: PaymentTerms, payer: Payer): Markup {
  const { members, accounts, reasons, methods } = terms;
  // A part starts hidden unless false is passed, and its name must be a DetailPart, so a misspelt
  // one fails to compile. The reason part is written out by hand below because it also carries a
  // class.
  const part = (name: DetailPart, content: Markup, hidden = true) =>
    html`<div data-payment-part="${name}"${raw(hidden && html` hidden`)}>${raw(content)}</div>`;
  const advice = members.length
    ? 'Choose one table member for points or member-card payment. Points from two members cannot be combined on one bill.'
    : 'Enter the amount received, then confirm payment.';
  // With no payer id, no member is marked as selected and the browser falls back to the first
  // option, the walk-in customer.
  const payerChoices = members.map(({ id, name }) => option(id, name ?? '', id === payer.id));
  const reasonChoices = reasons.map(({ id, name }) => option(id, name));
  const sellsOnCredit = methods.some(({ type }) => type === 'credit');
  const accountHint = accounts.length
    ? 'The charge is added to this customer statement.'
    : 'No active on-account customers with available credit. Add one in Backoffice → On account.';
  // A member_id field is there in either case, as a select for several members and as a hidden
  // input otherwise, because the dialog binds its change event without checking for it. The
  // account field exists only if some method sells on credit. The account and reason selects start
  // disabled, which keeps them out of the form's data until they are enabled.
  return html`<div class="checkout-detail-panel" hidden>
    ${raw(part('note', html`<p class="note"><strong>${tr('Manual payment confirmation')}</strong> ${tr(advice)}</p>`, false))}
    ${raw(
      members.length > 1
        ? part(
            'payer',
            labelled(
              'Member paying',
              html`<select name="member_id"><option value="">${tr('Walk-in customer')}</option>${raw(payerChoices)}</select>`,
              'The selected member supplies points or stored value for this payment.',
            ),
            false,
          )
        : html`<input type="hidden" name="member_id" value="${payer.id}">`,
    )}
    ${raw(part('balances', html``))}
    ${raw(part('card', labelled('Member card to charge', html`<select name="member_card_account_id" data-no-translate>${raw(cardChoices(payer.payable))}</select>`, 'Each card has an independent stored-value balance.')))}
    ${raw(sellsOnCredit && part('account', labelled('On-account customer', html`<select name="receivable_account_id" disabled><option value="">${tr('Choose customer or business')}</option>${raw(accounts.map(accountChoice))}</select>`, accountHint)))}
    <div class="complimentary-reason-field" data-payment-part="reason" hidden>${raw(labelled('Gift / free bill reason', html`<select name="operation_reason_id" disabled><option value="">${tr('Choose a reason')}</option>${raw(reasonChoices)}</select>`, 'This reason is retained with the order audit trail.'))}</div>
    ${raw(part('points', labelled('Member points to redeem', html`<input ${raw(decimalInput(0))} name="points_used" min="0" step="0.01">`)))}
    ${raw(part('reference', labelled('Payment reference / note', html`<input type="text" name="reference" maxlength="120" autocomplete="off">`, ' '), false))}
    ${raw(part('split-note', html`<p class="quiet">${tr('You can enter less than the balance for a split or partial payment. The order remains open for the next person.')}</p>`, false))}
  </div>`;
}

/**
 * A hint of one space is still truthy and gets its small element, as the payment reference does;
 * an empty or missing hint gets none.
 */
export function labelled(label: string, control: Markup, hint?: string): Markup {
  return html`<label class="labelled-field"><span>${tr(label)}</span><span class="field">${raw(control)}</span>
    ${raw(!!hint && html`<small>${tr(hint)}</small>`)}</label>`;
}

export function option(value: number | string, text: string, selected = false): Markup {
  return html`<option value="${value}" data-no-translate${raw(selected && html` selected`)}>${text}</option>`;
}

/**
 * No card is marked as selected, so the browser takes the first one; the order of the list decides
 * which card is preset.
 */
export function cardChoices(cards: readonly MemberCardAccount[]): Markup[] {
  return cards.map(({ id, card_name, card_number, balance }) =>
    option(id, [card_name, card_number, idr(balance)].join(' · ')),
  );
}

function accountChoice({ id, name, balance, available_credit: credit }: ReceivableAccount): Markup {
  // A balance below zero is money in the customer's favour: -5000 is shown as 5000 customer
  // credit, while 5000 and 0 are shown as owed.
  const owed = balance < 0 ? `${idr(-balance)} ${tr('customer credit')}` : `${tr('owes')} ${idr(balance)}`;
  // Only null or undefined means unlimited; a credit of 0 is shown as 0 available.
  const left = credit == null ? tr('unlimited') : `${idr(credit)} ${tr('available')}`;
  return option(id, [name, owed, left].join(' · '));
}

function methodTile({ accounts }: PaymentTerms, { key, name, type }: PaymentMethod, chosen: boolean): Markup {
  const off = type === 'credit' && !accounts.length;
  const hint = off && html` disabled title="${tr('Add an on-account customer first')}"`;
  // String() is needed to write the word false into aria-pressed, since a bare false is what these
  // templates use to leave a piece out, as with the active class.
  return html`<button type="button" class="button method${chosen && ' active'}" data-method-key="${key}" aria-pressed="${String(chosen)}"${raw(hint)}>
    ${raw(controlIcon(methodIcon(type)))}<span>${tr(name)}</span></button>`;
}

const AMOUNT_HINT = 'Enter the amount received, then confirm payment.';

function paymentSide({ due }: PaymentTerms): Markup {
  const key = (name: string) =>
    html`<button type="button" class="button" data-checkout-key="${name}" aria-label="${tr(KEY_NAMES[name] ?? name)}">${raw(name === 'pay' ? html`${tr('Pay')}` : keySign(name))}</button>`;
  // The amount starts as the whole sum due and is marked data-fresh, so the first digit from the
  // keypad replaces it: with 36000 due, key 5 gives 5 and not 360005. Back and clear work on the
  // amount as it stands. The pattern takes 12.5 but not 12. with a bare point, which is why the
  // keypad cuts a point at the end.
  return html`<div class="checkout-due">
      <span>${tr('Amount due')}</span><strong>${idr(due)}</strong>
      <p>${tr(AMOUNT_HINT)}</p>
      <label class="labelled-field"><span>${tr('Amount received')}</span>
        <span class="field"><input name="amount" inputmode="decimal" autocomplete="off" pattern="\\d+(\\.\\d{1,2})?" title="${tr(AMOUNT_HINT)}" value="${due}" required data-fresh></span></label>
      <button type="button" class="button strong confirm-payment">${tr('Continue to pay')}</button>
    </div>
    <div class="checkout-keypad">${raw(KEYS.map(key))}</div>`;
}
