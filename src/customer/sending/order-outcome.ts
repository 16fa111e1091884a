/*
 * Draws the dialog that follows a sent order: one for an order that waits for the cashier, one for
 * an order that was taken. Both go through the same helper, which hands clicks to the action named
 * on the button. The notes in them are read from the shared state at the moment of drawing, so the
 * sent lines must have left the cart before. Later lists of orders change the open dialog through
 * followOutcome, which finds its place by data attributes in the markup.
 */
import { CircleCheck, CircleX, Hourglass } from 'lucide';
import { covers } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import type { CustomerOrderRow } from '../../shared/records';
import type { GuestReply, PlacedOrder } from '../../shared/requests/service/guests';
import { tr } from '../frame/language';
import { closeModal, modal } from '../frame/menu-dialog';
import { request } from '../frame/menu-request';
import { state } from '../frame/menu-state';
import { tellFailure } from '../frame/notices';
import { storePath } from '../frame/visit';
import { memberSignup, rememberReviewOrder, showCustomerTab } from '../parts';
import { companyName } from '../shop/shop-texts';
import { orderText } from '../tray/tray-order';

const IN_KITCHEN = 'The kitchen has it.';

/**
 * The keys are the data-outcome values in the markup; a button whose value has no entry here does
 * nothing when pressed.
 */
type Actions = Record<string, (button: HTMLButtonElement) => unknown>;

/** Shows how an order ended, with what can be done next. */
function showOutcomeDialog(content: Markup, actions: Actions): void {
  modal(content);
  // One listener on the root serves the buttons of the nested notes too, such as the one that
  // joins. The content must therefore have an element with the class order-outcome, or this line
  // throws.
  document.querySelector('#guest-modal .order-outcome')!.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLButtonElement>('[data-outcome]');
    // An action may return a promise or nothing. A rejected one, such as a failed readApproval,
    // ends in tellFailure instead of being lost.
    if (button) Promise.resolve(actions[button.dataset['outcome']!]?.(button)).catch(tellFailure);
  });
}

/**
 * Returns the handler instead of going there at once, so it can stand in the table of actions. The
 * dialog closes before the tab changes.
 */
const goTo = (tab: string) => () => {
  closeModal();
  showCustomerTab(tab);
};

/** A cashier has to accept the order first. */
export function showApproval({ public_id }: PlacedOrder): void {
  showOutcomeDialog(
    html`<div class="sheet-body order-outcome waiting">
      <span class="outcome-mark" aria-hidden="true">${raw(icon(Hourglass))}</span>
      <h2>Awaiting cashier approval</h2>
      <p data-approval-explanation>These items have not been sent to the kitchen yet.</p>
      <p role="status" data-approval="${public_id}"></p>
      ${raw(cartNote())}
      <footer class="sheet-foot">
        <button type="button" class="button" data-outcome="refresh" data-approval-refresh>Refresh orders</button>
        <button type="button" class="button primary" data-outcome="orders">View my orders</button>
      </footer>
    </div>`,
    { refresh: button => readApproval(public_id, button), orders: goTo('orders') },
  );
}

async function readApproval(id: string, button: HTMLButtonElement): Promise<void> {
  // Looked up before the request, so a reply that comes after the dialog was closed or replaced
  // writes to this old line and not to another dialog's.
  const line = document.querySelector(`#guest-modal [data-approval]`)!;
  button.disabled = true;
  try {
    const { data } = await request<GuestReply<'GET /qr-requests/{id}'>>(
      storePath(`/qr-requests/${encodeURIComponent(id)}`),
    );
    const { status, order } = data;
    // An approval counts here only together with its order, whose number the text shows. Every
    // other status but rejected reads as still waiting.
    if (status === 'approved' && order) {
      rememberReviewOrder(order);
      line.textContent = `${tr('Approved')} · ${order.order_number}. ${tr('You may order more for this visit.')}`;
    } else
      line.textContent =
        status === 'rejected' ? 'Rejected. Please speak to the cashier.' : 'Still awaiting cashier approval.';
  } finally {
    // Runs after a failure too, so the guest can press again while the error goes on to the click
    // handler.
    button.disabled = false;
  }
  // Reached only when the request succeeded. Nobody waits for it: the line above already tells the
  // guest the answer.
  void globalThis.NalvoCustomerOrders?.refresh();
}

/** The kitchen has the order. */
export function showPlacedOrder(order: PlacedOrder): void {
  // A paid delivery is complete, so the main button offers another order; in the other cases it
  // offers to add items. Both run the same action.
  const isDelivered = order.payment_status === 'paid' && state.orderChannel === 'delivery';
  showOutcomeDialog(
    html`<div class="sheet-body order-outcome">
      <span class="outcome-mark" aria-hidden="true">${raw(icon(CircleCheck))}</span>
      <p class="eyebrow">Order received</p>
      <h2 data-kitchen>${IN_KITCHEN}</h2>
      <p data-until-paid hidden>The kitchen begins as soon as your bill is paid.</p>
      <p>Keep this order number for payment or changes.</p>
      <p class="order-number" data-no-translate>${order.order_number}</p>
      ${raw(paymentNote(order))}
      ${raw(cartNote())}
      <p class="tray-total"><span>Total</span><strong>${idr(order.grand_total)}</strong></p>
      ${raw(memberNote())}
      <p class="quiet">You can leave one verified review after the cashier accepts your order.</p>
      <footer class="sheet-foot">
        <button type="button" class="button" data-outcome="review">Review order</button>
        <button type="button" class="button" data-outcome="orders">View my orders</button>
        <button type="button" class="button primary" data-outcome="more">${isDelivered ? orderText('Start another order') : 'Add items'}</button>
      </footer>
    </div>`,
    {
      review: goTo('reviews'),
      orders: goTo('orders'),
      more: () => {
        goTo('order')();
        void globalThis.NalvoCustomerOrders?.refresh();
      },
      join: () => memberSignup('success'),
    },
  );
}

/** What was chosen while the order was on its way. */
function cartNote(): Markup | false {
  // The double negation makes an empty cart give false and not 0, which the return type does not
  // allow.
  return !!state.cart.length && html`<p class="note warn">Your cart still holds items that are not ordered yet.</p>`;
}

function paymentNote({ payment_status, order_number }: PlacedOrder): Markup {
  // A paid order gets a note without data-unpaid. followOutcome then finds nothing to follow and
  // leaves the dialog as it was drawn.
  if (payment_status === 'paid')
    return html`<section class="note good"><h3>${orderText('Paid with membership')}</h3>
      <p>${orderText('Delivery payment is complete.')}</p></section>`;
  return html`<section class="note" data-unpaid="${order_number}"><p class="eyebrow">Payment pending</p><h3>Pay at cashier</h3>
    <p>Show this order number to the cashier. Cash, QRIS, or card can be recorded there.</p></section>`;
}

/** Tells in the open dialog what the list knows: whether the kitchen waits for the payment, and that nobody has to pay any more. */
export function followOutcome(rows: readonly CustomerOrderRow[]): void {
  // The order number in data-unpaid ties the dialog to its row in the list. Without an open unpaid
  // note, or while the list lacks that number, nothing changes.
  const note = document.querySelector<HTMLElement>('#guest-modal [data-unpaid]');
  const bill = note && rows.find(({ order_number }) => order_number === note.dataset['unpaid']);
  if (!bill) return;
  const isCancelled = bill.status === 'cancelled';
  // Missing amounts count as zero. A cancelled bill is not shown as paid, whatever was paid on it.
  const isPaid = !isCancelled && covers(Number(bill.paid_total ?? 0), Number(bill.grand_total ?? 0));
  // For example, an unpaid bill that needs payment for the kitchen shows the hint and the heading
  // that asks for it. Once it is paid, the hint hides and the heading says again that the kitchen
  // has it.
  const waits = !isCancelled && !isPaid && !!bill.kitchen_payment_required;
  if (isCancelled) {
    note.remove();
    draw(document.querySelector('#guest-modal .outcome-mark')!, icon(CircleX));
  } else if (isPaid) {
    // Paid is final for this dialog: without the attribute, later lists pass it by. Removing the
    // note of a cancelled order has the same effect.
    note.removeAttribute('data-unpaid');
    note.classList.add('good');
    draw(note, html`<h3>Paid</h3>`);
  }
  document.querySelector<HTMLElement>('#guest-modal [data-until-paid]')!.hidden = !waits;
  const heading = isCancelled ? 'Order cancelled.' : waits ? 'Please pay first.' : IN_KITCHEN;
  document.querySelector('#guest-modal [data-kitchen]')!.textContent = heading;
}

function memberNote(): Markup {
  const company = companyName(state.data!);
  const { member } = state;
  if (member)
    return html`<section class="note"><h3>✓ <span>Membership attached</span></h3>
      <p data-no-translate>${member.name} · ${company}</p></section>`;
  return html`<section class="note"><h3>Make your next visit easier</h3>
    <p>Create a ${company} membership for future orders.</p>
    <div class="note-actions"><button type="button" class="button" data-outcome="join">Create membership</button></div></section>`;
}
