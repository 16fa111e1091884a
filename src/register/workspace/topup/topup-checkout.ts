/*
 * Shows the payment step of a top-up, submits it and then shows the result. `showCheckout` draws
 * the form and keeps the chosen method and the keypad's text in its closure; a change of method or
 * amount runs `applyRules`, which brings the fields, the change and the pay key in line. On
 * submit, `readInput` checks the entries and gives the request its id, `lockDialog` holds the
 * dialog still, and the context's `submit` books the money. Success leads to `showDone`, while a
 * failure unlocks the same form for another try.
 */
import { methodIcon } from '../../../shared/checkout/payment-form';
import { money } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import { keySign } from '../../../shared/page/key-sign';
import type { PaymentMethod } from '../../../shared/records';
import { fieldIn, moneyText, readNumber, textField } from '../../../shared/screen/fields';
import { lockControls } from '../../../shared/screen/layer';
import { newUuid } from '../../../shared/uuid';
import { isEligible, noOrderNote, summary, type Topup, type TopupInput, type TopupReply, totalsOf } from './topup';
import { nextAmount } from './topup-keys';

/**
 * In the order in which the buttons are drawn. `pay` becomes the form's submit button, the others
 * plain buttons.
 */
const KEYS = ['1', '2', '3', 'back', '4', '5', '6', 'clear', '7', '8', '9', 'pay', '0', '.', '00'];

/** Takes the money for a top-up and records it. `back` leads to the choices before. */
export function showCheckout(topup: Topup, back: () => void): void {
  const { context, say } = topup;
  const { paid } = totalsOf(topup);
  context.modal({
    title: say('Top-up checkout'),
    subtitle: context.wallet.member.name,
    subtitleIsName: true,
    wide: true,
    body: checkoutForm(topup),
    footer: html`<button type="button" class="button" data-topup-back>${say('Back')}</button>`,
  });
  // Can be found only after `context.modal` has put the body into the page.
  const form = document.querySelector<HTMLFormElement>('#member-topup-checkout')!;
  const received = fieldIn(form, 'tendered');
  const reference = fieldIn(form, 'reference');
  const { methods } = context;
  // Cash is preferred, then the first method. Without methods this stays undefined, and the pay
  // key is disabled.
  let method = methods.find(({ type }) => type === 'cash') ?? methods[0];
  // `fresh` is true while the amount is the one filled in by the code, and false once the cashier
  // has typed or used the keypad.
  let typed = { text: '', fresh: true };
  const isBusy = () => !!form.closest('.modal')?.hasAttribute('aria-busy');

  // Derives everything from `method` and the fields, so it can run again at any time.
  const applyRules = () => {
    for (const button of form.querySelectorAll<HTMLElement>('[data-topup-method]')) {
      const chosen = button.dataset['topupMethod'] === method?.key;
      button.classList.toggle('active', chosen);
      button.setAttribute('aria-pressed', String(chosen));
    }
    const isTransfer = method?.type === 'transfer';
    // Only cash may differ from the amount due; for other methods the field keeps the exact
    // amount.
    received.readOnly = method?.type !== 'cash';
    reference.required = !!method?.requires_reference && !isTransfer;
    reference.disabled = isTransfer;
    // `readInput` sends the value even of a disabled field, so a reference typed for another
    // method would otherwise go along with the transfer.
    if (isTransfer) reference.value = '';
    reference.closest<HTMLElement>('.labelled-field')!.hidden = isTransfer;
    // With 50,000 due, 60,000 in cash gives 10,000. Too little, or an unreadable amount, gives 0
    // instead of a negative figure.
    const over = method?.type === 'cash' ? Math.max(0, (readNumber(received.value) || 0) - paid) : 0;
    form.querySelector('[data-topup-change]')!.textContent = context.money(money(over));
    form.querySelector<HTMLButtonElement>('[data-topup-key="pay"]')!.disabled = isBusy() || !method;
  };
  const submit = async () => {
    if (isBusy()) return;
    const input = readInput(topup, method, received, reference);
    if (!input) return;
    // Locked only after the checks, so that a refused entry leaves the form usable.
    const unlock = lockDialog(form);
    try {
      showDone(topup, input, await context.submit(input));
    } catch (failure) {
      // Unlocking comes first, because `applyRules` asks `isBusy` whether the pay key may be
      // enabled.
      unlock();
      applyRules();
      context.toast(context.tr((failure as Error).message), 'error');
    }
  };

  document.querySelector('[data-topup-back]')!.addEventListener('click', back);
  received.addEventListener('input', () => {
    // Typing into the field drops the text gathered from the keypad, so the next key doesn't
    // continue an outdated amount.
    typed = { text: '', fresh: false };
    applyRules();
  });
  form.addEventListener('click', ({ target }) => {
    const { topupMethod, topupKey: key } = (target as Element).closest('button')?.dataset ?? {};
    if (topupMethod) {
      method = methods.find(({ key }) => key === topupMethod);
      // Puts the exact amount back, so that 100,000 entered as cash doesn't stay behind when a
      // method without change is chosen.
      received.value = moneyText(paid);
      typed = { text: '', fresh: true };
      applyRules();
    } else if (key && key !== 'pay' && method?.type === 'cash') {
      // `null` leaves the amount as it is. A point at the end stays in `typed` but is cut for the
      // field: after "12." the field shows 12, and the next digit can still follow the point.
      const text = nextAmount(typed, received.value, key);
      typed = { text: text ?? typed.text, fresh: false };
      if (text !== null) received.value = moneyText(text.replace(/\.$/, ''));
      applyRules();
    }
  });
  // Both the pay key and Enter in a field arrive here; without `preventDefault` the browser would
  // send the form and leave the page.
  form.addEventListener('submit', event => {
    event.preventDefault();
    void submit();
  });
  applyRules();
}

function checkoutForm(topup: Topup): Markup {
  const { context, say } = topup;
  const { tr } = context;
  const { paid } = totalsOf(topup);
  const methods = context.methods.map(
    ({ key, name, type }) =>
      html`<button type="button" class="button method" data-topup-method="${key}">${raw(context.icon(type === 'custom' ? 'more' : methodIcon(type)))}<span>${tr(name)}</span></button>`,
  );
  const none = 'No money payment methods are enabled. Configure payment methods in Back office.';
  const names: Record<string, string> = { back: tr('Backspace'), clear: tr('Clear amount'), pay: tr('Pay') };
  const keys = KEYS.map(key => {
    const face = key === 'pay' ? html`${say('Pay')}` : keySign(key);
    const type = key === 'pay' ? 'submit' : 'button';
    return html`<button type="${type}" class="button${key === 'pay' && ' primary'}" data-topup-key="${key}" aria-label="${names[key] ?? key}">${raw(face)}</button>`;
  });
  // `novalidate` turns off the browser's own checks, so `readInput` has to do them.
  // `inputmode="none"` keeps the on-screen keyboard away from the amount, which has its own keys.
  return html`<form id="member-topup-checkout" class="topup-checkout" novalidate>
    <section class="topup-summary">${raw(summary(topup))}${raw(noOrderNote(say))}</section>
    <section>
      <h3>${say('Payment method')}</h3>
      <div class="topup-methods">${raw(methods.length ? methods : html`<p class="quiet">${say(none)}</p>`)}</div>
      ${raw(textField({ name: 'reference', label: say('Reference'), more: html`maxlength="120" autocomplete="off"` }))}
      <p class="quiet topup-note">${say('Only confirm after receiving payment.')}</p>
    </section>
    <section>
      <p class="topup-figure"><span>${say('Amount due')}</span><strong>${context.money(paid)}</strong></p>
      <label class="labelled-field"><span>${say('Amount received')}</span><span class="field money"><span class="unit">Rp</span><input name="tendered" inputmode="none" data-amount data-html-keyboard="off" autocomplete="off" required value="${moneyText(paid)}"></span></label>
      <p class="topup-figure change"><span>${say('Change')}</span><strong data-topup-change></strong></p>
      <div class="topup-keys">${raw(keys)}</div>
    </section>
  </form>`;
}

/** What is sent, once nothing speaks against it. */
function readInput(
  topup: Topup,
  method: PaymentMethod | undefined,
  received: HTMLInputElement,
  reference: HTMLInputElement,
): TopupInput | null {
  const { card, planId, context, say } = topup;
  const { paid } = totalsOf(topup);
  // Returns `null`, so that a check can tell the reason and end the reading in one step.
  const refuse = (text: string) => {
    context.toast(say(text), 'error');
    return null;
  };
  if (!method) return refuse('Choose a payment method.');
  if (reference.required && !reference.value.trim()) {
    reference.focus();
    return refuse('This payment needs a reference.');
  }
  if (!isEligible(topup)) return null;
  const tendered = readNumber(received.value) ?? 0;
  // Written as a negation so that an amount that is not a number is refused too; `tendered < paid`
  // would let it pass.
  if (!(tendered >= paid)) return refuse('The amount received must cover the top-up.');
  // With 50,000 due, 60,000 by transfer is refused, since only cash gives change.
  if (method.type !== 'cash' && tendered !== paid) return refuse('Non-cash payment must equal the amount due.');

  // Carries either the plan's id or a free amount, never both.
  const input = {
    member_card_account_id: card.id,
    ...(planId ? { plan_id: Number(planId) } : { amount: paid }),
    payment_method_key: method.key,
    tendered_amount: tendered,
    reference: reference.value.trim(),
  };
  const text = JSON.stringify(input);
  // Pressing Pay again with nothing changed keeps the id, while a changed field makes another text
  // and so a new id. It is kept on `topup`, not in the form, so drawing this step again for the
  // same top-up doesn't lose it.
  if (topup.sent?.text !== text) topup.sent = { text, request_id: newUuid() };
  return { ...input, request_id: topup.sent.request_id };
}

/** Nothing closes the dialog or changes it while money is being booked. */
function lockDialog(form: HTMLFormElement): () => void {
  const backdrop = form.closest('.modal-backdrop')!;
  const pay = form.querySelector('[data-topup-key="pay"]')!;
  const face = pay.textContent;
  // Listens in the capture phase to run ahead of the backdrop's ordinary click listeners. Only
  // clicks on the backdrop itself are stopped; those inside the dialog pass.
  const swallow = (event: Event) => event.target === backdrop && event.stopImmediatePropagation();
  backdrop.addEventListener('click', swallow, true);
  const unlock = lockControls(form.closest('.modal')!);
  pay.textContent = '…';
  // Undoes all three changes. It is called only after a failure, since success replaces the
  // content of the dialog.
  return () => {
    backdrop.removeEventListener('click', swallow, true);
    unlock();
    pay.textContent = face;
  };
}

function showDone({ context, card, say }: Topup, { tendered_amount }: TopupInput, reply: TopupReply): void {
  // A change amount in the reply takes precedence; without one, 60,000 tendered for 50,000 gives
  // 10,000, and never less than 0.
  const { plan, account, payment, transaction } = reply;
  // One that waits on the tablet says nothing of its payment.
  const change = payment?.change_amount ?? money(Math.max(0, tendered_amount - plan.pay_amount));
  const { modal, closeModal, printCopies, wallet, money: text } = context;
  const row = (label: string, amount: number, className = '') =>
    html`<div class="${className}"><dt>${say(label)}</dt><dd>${text(amount)}</dd></div>`;
  const { public_id } = transaction;
  modal({
    title: say('Top-up complete'),
    subtitle: wallet.member.name,
    subtitleIsName: true,
    body: html`<div class="topup-summary topup-done">
      <strong>${say('Payment recorded')} · ${text(plan.pay_amount)}</strong>
      <p class="quiet" data-no-translate>${card.card_name} · ${card.card_number}</p>
      <dl>
        ${raw(row('Wallet credit', plan.credit_amount))}
        ${raw(row('Balance after top-up', account.balance, 'total'))}
        ${raw(row('Change', change, 'change'))}
      </dl>
      ${raw(!!public_id && html`<p class="quiet" data-no-translate>#${public_id}</p>`)}
    </div>`,
    footer: html`${raw(!!printCopies && html`<button type="button" class="button" data-topup-print>${say('Print')}</button>`)}
      <button type="button" class="button primary" data-topup-close autofocus>${say('Close')}</button>`,
  });
  // The print button is drawn only when the context offers `printCopies`, so it may be absent
  // here, while the close button is always there.
  document.querySelector('[data-topup-print]')?.addEventListener('click', () => printCopies?.(reply));
  document.querySelector('[data-topup-close]')!.addEventListener('click', () => closeModal());
}
