import { field, payKey, region } from '../../../shared/checkout/payment-form';
import { draw, html, nodesOf, raw } from '../../../shared/page/html';
import { groupActionTiles, groupOf } from './action-tiles';
import { summary } from './bill-summary';
import { ticket } from './bill-ticket';
import type { CheckoutReferenceContext } from './checkout-context';
import { arrangePlainPayment } from './plain-payment';

/**
 * Lays the payment dialog out over the whole screen: the register's tools, the ticket, the bill with what changes it,
 * and the payment. Fields, handlers and requests stay the dialog's.
 */
export function mount(form: HTMLFormElement, context: CheckoutReferenceContext): HTMLElement {
  const dialog = form.closest<HTMLElement>('.pos-checkout-screen')!;
  dialog.classList.add('checkout-reference-screen');
  dialog.prepend(navigation(context));

  const side = region(form, 'checkout-payment-side');
  form.append(side);
  drawTicket(form, context);
  arrangeBoard(form, context);
  arrangeDue(form, context);
  if (!globalThis.NalvoCheckoutTender) arrangePlainPayment(form, context);
  side.append(groupOf('checkout-payment-pad', region(form, 'checkout-keypad'), dock(context)));
  mirrorBusy(form);
  return dialog;
}

/** The tool of the screen that lies below leads nowhere else: it goes back there. */
function navigation({ rail, close }: CheckoutReferenceContext): HTMLElement {
  const tools = groupOf('checkout-navigation', nodesOf(html`${raw(rail)}`));
  tools.addEventListener('click', ({ target }) => {
    const link = (target as Element).closest('a');
    if (link && link.getAttribute('href') === location.hash) close?.();
  });
  return tools;
}

function drawTicket(form: Element, context: CheckoutReferenceContext): void {
  const host = region(form, 'checkout-ticket');
  draw(host, ticket(context.order, context));
  const { member, newTicket, edit, pickup, print } = context;
  for (const [name, handler] of Object.entries({ member, new: newTicket, edit, pickup, print }))
    bind(host.querySelector(`[data-checkout-${name}]`)!, handler);
}

function bind(button: HTMLButtonElement, handler: (() => unknown) | undefined): void {
  button.disabled = !handler;
  if (handler) button.addEventListener('click', () => void handler());
}

/** The bill, its tools, and what changes its price, as one board. */
function arrangeBoard(form: Element, context: CheckoutReferenceContext): void {
  const { order } = context;
  const bill = region(form, 'checkout-summary');
  bill.classList.add('checkout-reference-bill');
  draw(bill, summary(order, context));
  const round = order.payments.filter(({ status }) => status === 'paid').length + 1;
  const badge = nodesOf(html`<span class="checkout-round-number">${round}</span>`);
  const { tools, discounts } = groupActionTiles(form, context);
  region(form, 'checkout-controls').prepend(groupOf('checkout-primary-board', badge, bill, tools, discounts));
}

/** The amount is typed on the pad; its field stays for the form. */
function arrangeDue(form: HTMLFormElement, { tr }: CheckoutReferenceContext): void {
  const due = region(form, 'checkout-due');
  due.querySelector(':scope > p')?.remove();
  due.querySelector('span')!.textContent = tr('Receivable');
  field(form, 'amount')!.closest('label')!.classList.add('checkout-received-amount');
}

function dock({ tr, icon, drawer, close, menu = close, orders }: CheckoutReferenceContext): HTMLElement {
  const ways = [
    ['Drawer', 'drawer', drawer],
    ['Menu', 'menu', menu],
    ['Orders', 'orders', orders],
  ] as const;
  const buttons = ways.map(([label, shape, handler], index) => {
    const button = document.createElement('button');
    Object.assign(button, { type: 'button', className: 'button' });
    button.dataset['checkoutDock'] = String(index);
    draw(button, html`${raw(icon?.(shape))}<span>${tr(label)}</span>`);
    bind(button, handler);
    return button;
  });
  return groupOf('checkout-reference-dock', ...buttons);
}

/** The pad's last key confirms the payment, and waits with it. */
function mirrorBusy(form: Element): void {
  const confirm = region<HTMLButtonElement>(form, 'confirm-payment');
  const pay = payKey(form);
  const mirror = () => {
    pay.disabled = confirm.disabled;
    if (confirm.disabled) pay.setAttribute('aria-busy', 'true');
    else pay.removeAttribute('aria-busy');
  };
  mirror();
  new MutationObserver(mirror).observe(confirm, { attributes: true, attributeFilter: ['disabled'] });
}
