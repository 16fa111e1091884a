/*
 * Puts up a payment dialog that the checkout panels can be run against in a page. openPayment
 * reads the order and its payment methods over the API, builds the form, binds the keypad and the
 * action tiles, and attaches the panels last, when the form and both contexts exist. Taking a part
 * of the money or adjusting the bill runs openPayment again from the start, so what a new round
 * shows comes from the service and not from variables of the round before. Scripts in the page
 * reach it through globalThis.payments.
 */
import { attachCheckoutPanels } from '../src/register/checkout';
import type { CheckoutReferenceContext } from '../src/register/checkout/reference/reference-context';
import type { TenderContext } from '../src/register/checkout/tender/panel';
import type { TenderController } from '../src/register/checkout/tender/tender-panel';
import { controlIcon } from '../src/register/ticket/control-icons';
import { typeKey } from '../src/shared/checkout/amount-entry';
import type { OperationReason, Order, PaymentMethods, PosData } from '../src/shared/records';
import '../src/shell/app.script';
import { currentStore } from '../src/shell/current-outlet';
import { closeModal, modal } from '../src/shell/dialogs';
import { $, $$ } from '../src/shell/dom';
import { idr, number } from '../src/shell/money-text';
import { toast } from '../src/shell/notices';
import { api } from '../src/shell/request';
import { ticket } from '../src/subsystems';
import { paymentForm } from '../tools/testing/payment-form';

/** The main page with a payment dialog that does just what the checkout's panels build on. */

const tr = (text: string) => text;

/**
 * Unwraps the data field of an answer. Data is the caller's claim about its shape; nothing checks
 * it at run time.
 */
async function read<Data>(url: string): Promise<Data> {
  return ((await api(url)) as { data: Data }).data;
}

async function send(url: string, method: string, body: object): Promise<void> {
  await api(url, { method, body: JSON.stringify(body) });
}

/**
 * The overrides in `more` are handed on by `again`, so they outlast a part payment and a bill
 * adjustment.
 */
export async function openPayment(orderId: number, more: Partial<TenderContext> = {}): Promise<void> {
  const order = await read<Order>(`/api/orders/${orderId}`);
  const options = `/api/cashier-options?store_id=${order.store_id}`;
  const { methods } = (await read<{ paymentMethods: PaymentMethods }>(options)).paymentMethods;
  // An order paid beyond its total is due 0: 50,000 with 60,000 paid would otherwise give -10,000.
  const due = Math.max(0, order.grand_total - order.paid_total);
  const fields = { member_id: order.member_id };
  modal({ title: 'Take payment', body: paymentForm({ methods, due, fields, locked: order.paid_total > 0 }) });
  $('.modal')!.classList.add('pos-checkout-screen');
  const form = $<HTMLFormElement>('#payment-form')!;
  const again = () => openPayment(orderId, more);

  // Declared ahead of its value because the pay handler closes over it, while attachCheckoutPanels
  // can run only once `reference` exists.
  let tender: TenderController | undefined;
  bindKeypad(form, async () => {
    if (!tender?.method()) return tender?.choose();
    try {
      const entered = Object.fromEntries(new FormData(form)) as Record<string, string>;
      await send(`/api/orders/${orderId}/payments`, 'POST', tender.body(entered));
      // Reached when the service has accepted the payment. A failed request jumps to the catch,
      // which leaves the tender as it was for another try.
      tender.clear();
      // Asks the service what is left: 70,000 outstanding opens the next round, 0 goes on to close
      // the dialog.
      const { outstanding } = await read<Order>(`/api/orders/${orderId}`);
      if (outstanding) return again();
      closeModal();
      toast('Payment marked done.');
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
  });
  const reference = referenceContext(order, async adjustment => {
    await send(`/api/orders/${orderId}/checkout-adjustments`, 'PATCH', adjustment);
    toast('Bill updated.');
    await again();
  });
  bindTiles(form, reference);
  // `more` is spread last, so a caller's entry wins over the plain one of the same name.
  tender = attachCheckoutPanels(form, reference, { ...tenderContext(form, order, methods), ...more });
}

function bindKeypad(form: HTMLFormElement, pay: () => unknown): void {
  const amount = $<HTMLInputElement>('[name="amount"]', form)!;
  // The first key replaces what the field holds, later keys add to it. With 50000 in the field,
  // pressing 7 starts from an empty text and not from 50000.
  let fresh = true;
  $('.confirm-payment', form)!.addEventListener('click', pay);
  $('.checkout-keypad', form)!.addEventListener('click', event => {
    const key = (event.target as HTMLElement).closest('button')?.dataset['checkoutKey'];
    // Passes the press to the confirm button, so that both ways of paying run the same handler.
    if (key === 'pay') $('.confirm-payment', form)!.click();
    if (!key || key === 'pay') return;
    amount.value = typeKey(fresh ? '' : amount.value, key);
    fresh = false;
    // Setting a value from a script fires no input event, so listeners on the field or above it
    // would miss the change.
    amount.dispatchEvent(new Event('input', { bubbles: true }));
  });
}

function referenceContext(order: Order, apply: CheckoutReferenceContext['apply']): CheckoutReferenceContext {
  const nothing = () => {};
  // Once something is paid, these two entries are absent from the context rather than doing
  // nothing, so code that tests for them finds them missing.
  const changes = order.paid_total > 0 ? {} : { member: nothing, edit: nothing };
  return {
    order,
    tr,
    idr,
    icon: controlIcon,
    dateTime: time => new Date(time).toLocaleString('en-GB', { dateStyle: 'medium', timeStyle: 'short' }),
    toast,
    staff: order.staff_name ?? '',
    storeName: currentStore()!.name,
    rail: ticket.cashierRail('sale'),
    api,
    options: () => api(`/api/orders/${order.id}/checkout-options`),
    reasons: [{ id: 9, name: 'Pelanggan tetap' } as OperationReason],
    apply,
    newTicket: closeModal,
    print: nothing,
    pickup: nothing,
    close: () => closeModal(),
    orders: nothing,
    drawer: nothing,
    ...changes,
  };
}

/**
 * Describes a register without wallets, cards or linked members. A caller that needs one of them
 * passes it through openPayment's `more`.
 */
function tenderContext(form: HTMLFormElement, order: Order, methods: PaymentMethods['methods']): TenderContext {
  const amount = $<HTMLInputElement>('[name="amount"]', form)!;
  return {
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
    select(key) {
      // A disabled field is left out of FormData, so with points chosen the entries given to
      // tender.body hold no amount.
      amount.disabled = methods.find(method => method.key === key)?.type === 'points';
    },
    clear() {},
    syncMember() {},
    chooseMember() {},
    leaveUnpaid: closeModal,
    loadCards: async () => [],
    chooseCard: async () => {},
  };
}

function bindTiles(form: HTMLFormElement, context: CheckoutReferenceContext): void {
  const reference = globalThis.NalvoCheckoutReference!;
  // The keys are positions in the grid counted from 0, so 1 is the second button. Moving a tile in
  // the form would put these actions on the wrong buttons.
  const actions: Record<number, () => unknown> = {
    1: () => splitBill(context.order),
    3: () => reference.fees(context),
    4: () => reference.discountList(context),
    5: () => globalThis.NalvoCheckoutTip!.open(context),
    7: () => reference.discount(context),
    8: () => reference.discount(context, true),
    11: () => reference.vouchers(context),
  };
  const tiles = $$('.checkout-action-grid button', form);
  for (const [index, action] of Object.entries(actions)) tiles[Number(index)]!.addEventListener('click', action);
}

async function splitBill(order: Order): Promise<void> {
  const store = `store_id=${order.store_id}`;
  const [floor, channels, orders] = await Promise.all([
    read<{ tables: PosData['tables']; table_groups: PosData['tableGroups'] }>(`/api/pos-tables?${store}`),
    read<PosData['salesTypes']>(`/api/sales-types?${store}`),
    read<Order[]>(`/api/orders?flow=open&${store}`),
  ]);
  const { tables, table_groups: floors } = floor;
  // After a split the dialog goes on with the separated order, and without the overrides of the
  // first one.
  const onComplete = ({ separated }: { separated: Order }) => openPayment(separated.id);
  globalThis.NalvoCheckoutSplit!.open({
    ...{ order, tr, idr, number, api, toast, tables, floors, channels, orders },
    onComplete,
  });
}

globalThis.payments = { openPayment };

declare global {
  var payments: { openPayment: typeof openPayment };
}
