import { attachCheckoutPanels } from '../src/register/checkout';
import type { CheckoutReferenceContext } from '../src/register/checkout/reference/reference-context';
import type { TenderContext } from '../src/register/checkout/tender/panel';
import type { TenderController } from '../src/register/checkout/tender/tender-panel';
import { controlIcon } from '../src/register/ticket/control-icons';
import { typeKey } from '../src/shared/checkout/amount-entry';
import { html, raw } from '../src/shared/html';
import type { OperationReason, Order, PaymentMethods, PosData } from '../src/shared/records';
import '../src/shell/app.script';
import { currentStore } from '../src/shell/current-outlet';
import { closeModal, modal } from '../src/shell/dialogs';
import { $ } from '../src/shell/dom';
import { idr, number } from '../src/shell/money-text';
import { toast } from '../src/shell/notices';
import { api } from '../src/shell/request';
import { state } from '../src/shell/state';
import { ticket } from '../src/subsystems';

/**
 * A payment dialog with just what the checkout's panels build on: the form with its regions, the keypad, and the
 * requests of the service.
 */

const KEYS = ['1', '2', '3', 'back', '4', '5', '6', 'clear', '7', '8', '9', 'pay', '0', '.', '00'];
const FACES: Record<string, string> = { back: '←', clear: '×', pay: 'Pay', '.': ',' };
const tr = (text: string) => text;

async function read<Data>(url: string): Promise<Data> {
  return ((await api(url)) as { data: Data }).data;
}

export async function openPayment(orderId: number, members: Partial<TenderContext> = {}): Promise<void> {
  const order = await read<Order>(`/api/orders/${orderId}`);
  const { paymentMethods } = await read<{ paymentMethods: PaymentMethods }>(
    `/api/cashier-options?store_id=${order.store_id}`,
  );
  const { methods } = paymentMethods;
  const due = Math.max(0, order.grand_total - order.paid_total);
  const again = () => openPayment(orderId, members);

  const tile = (label: string) =>
    html`<button type="button" class="button"${raw(order.paid_total > 0 && html` disabled`)}>${label}</button>`;
  const tiles = [
    'Print',
    'Split',
    'Refund',
    'Fee',
    'Remove',
    'Tip',
    'Member',
    'All',
    'Partial',
    'Promo',
    'Coupon',
    'Voucher',
    'Credit',
    'Points',
    'Free',
  ];
  const keys = KEYS.map(
    key => html`<button type="button" class="button" data-checkout-key="${key}">${FACES[key] ?? key}</button>`,
  );
  modal({
    title: 'Take payment',
    body: html`<form id="payment-form" data-payment-settings="${JSON.stringify(paymentMethods)}">
      <section class="checkout-ticket"></section>
      <section class="checkout-controls">
        <button type="button" class="button checkout-member-card">${raw(controlIcon('member'))}<span>${order.member_name || '+ Member'}</span><small>Attach customer for member price</small></button>
        <div class="checkout-summary"></div>
        <div class="checkout-action-grid">${raw(tiles.map(tile))}</div>
        <div class="checkout-detail-panel" hidden>
          <input type="hidden" name="member_id" value="${order.member_id ?? ''}">
          <input type="hidden" name="member_card_account_id">
          <input type="hidden" name="points_used" value="0">
          <input type="hidden" name="receivable_account_id">
          <input type="hidden" name="reference">
          <label class="complimentary-reason-field" hidden>Reason <input name="operation_reason_id"></label>
        </div>
        <div class="checkout-method-tiles"></div>
      </section>
      <section class="checkout-payment-side">
        <div class="checkout-due"><span>Amount due</span><strong>${idr(due)}</strong>
          <label>Amount received <input type="number" name="amount" min="0" step="0.01" value="${due}"></label>
          <button type="button" class="button strong confirm-payment">Continue to pay</button></div>
        <div class="checkout-keypad">${raw(keys)}</div>
      </section>
    </form>`,
    footer: html`<button type="button" class="button">Not now</button>`,
  });
  $('.modal')!.classList.add('pos-checkout-screen');
  const form = $<HTMLFormElement>('#payment-form')!;

  let tender: TenderController | undefined;
  const pay = async () => {
    if (!tender?.method()) return tender?.choose();
    try {
      const fields = Object.fromEntries(new FormData(form)) as Record<string, string>;
      await api(`/api/orders/${orderId}/payments`, { method: 'POST', body: JSON.stringify(tender.body(fields)) });
      tender.clear();
      const { outstanding } = await read<Order>(`/api/orders/${orderId}`);
      if (outstanding) return again();
      closeModal();
      toast('Payment marked done.');
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
  };
  bindKeypad(form, pay);

  const reference: CheckoutReferenceContext = {
    order,
    tr,
    idr,
    icon: controlIcon,
    dateTime: time => new Date(time).toLocaleString('en-GB', { dateStyle: 'medium', timeStyle: 'short' }),
    toast,
    staff: order.staff_name ?? '',
    storeName: (currentStore()?.name ?? 'Kuvo POS').split(/[—-]/)[0]!.trim(),
    rail: ticket.cashierRail('sale'),
    api,
    options: () => api(`/api/orders/${orderId}/checkout-options`),
    reasons: [{ id: 9, name: 'Pelanggan tetap' } as OperationReason],
    async apply(adjustment) {
      const body = JSON.stringify(adjustment);
      await api(`/api/orders/${orderId}/checkout-adjustments`, { method: 'PATCH', body });
      toast('Bill updated.');
      await again();
    },
    newTicket: closeModal,
    print: () => {},
    pickup: () => {},
    close: () => closeModal(),
    orders: () => {},
    drawer: () => {},
    ...(order.paid_total <= 0 && { member: () => {}, edit: () => {} }),
  };
  bindTiles(form, reference);
  tender = attachCheckoutPanels(form, reference, {
    order,
    tr,
    idr,
    icon: controlIcon,
    methods,
    accounts: [],
    wallet: () => null,
    primaryWallet: () => null,
    primaryMember: () => null,
    paymentMembers: [],
    select: key => {
      const type = methods.find(method => method.key === key)?.type;
      const amount = form.querySelector<HTMLInputElement>('[name="amount"]')!;
      amount.disabled = type === 'points';
      if (type === 'free') amount.value = String(due);
    },
    clear: () => {},
    syncMember: () => {},
    chooseMember: () => {},
    leaveUnpaid: closeModal,
    loadCards: async () => [],
    chooseCard: async () => {},
    ...members,
  });
}

function bindKeypad(form: HTMLFormElement, pay: () => unknown): void {
  const amount = form.querySelector<HTMLInputElement>('[name="amount"]')!;
  let fresh = true;
  form.querySelector('.confirm-payment')!.addEventListener('click', pay);
  form.querySelector('.checkout-keypad')!.addEventListener('click', event => {
    const key = (event.target as HTMLElement).closest('button')?.dataset['checkoutKey'];
    if (key === 'pay') form.querySelector<HTMLElement>('.confirm-payment')!.click();
    if (!key || key === 'pay') return;
    amount.value = typeKey(fresh ? '' : amount.value, key);
    fresh = false;
    amount.dispatchEvent(new Event('input', { bubbles: true }));
  });
}

function bindTiles(form: HTMLFormElement, context: CheckoutReferenceContext): void {
  const reference = globalThis.NalvoCheckoutReference!;
  const { order } = context;
  const split = async () => {
    const [{ tables, table_groups: floors }, channels, orders] = await Promise.all([
      read<{ tables: PosData['tables']; table_groups: PosData['tableGroups'] }>(
        `/api/pos-tables?store_id=${order.store_id}`,
      ),
      read<PosData['salesTypes']>(`/api/sales-types?store_id=${order.store_id}`),
      read<Order[]>(`/api/orders?flow=open&store_id=${order.store_id}`),
    ]);
    globalThis.NalvoCheckoutSplit!.open({
      ...{ order, tr, idr, number, api, toast, tables, floors, channels, orders },
      onComplete: ({ separated }) => openPayment(separated.id),
    });
  };
  const actions: Record<number, () => unknown> = {
    1: split,
    3: () => reference.fees(context),
    4: () => reference.discountList(context),
    5: () => globalThis.NalvoCheckoutTip!.open(context),
    7: () => reference.discount(context),
    8: () => reference.discount(context, true),
    11: () => reference.vouchers(context),
  };
  const tiles = [...form.querySelectorAll('.checkout-action-grid button')];
  for (const [index, action] of Object.entries(actions)) tiles[Number(index)]!.addEventListener('click', action);
}

globalThis.payments = { openPayment, state };

declare global {
  var payments: { openPayment: typeof openPayment; state: typeof state };
}
