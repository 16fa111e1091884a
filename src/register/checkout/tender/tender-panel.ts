import { field, region, setAmount } from '../../../shared/checkout/payment-form';
import { balanceDue, covers } from '../../../shared/money/money';
import { draw, html, raw } from '../../../shared/page/html';
import type { PaymentMethod, PaymentRequest } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { chooseAccount } from './account-picker';
import { chooseCard } from './card-picker';
import { choose, clearTender, setMethod } from './choosing';
import { listedMethods, methodGroups } from './method-groups';
import { enabledMethod, heldByPayer, pointWorth, type TenderContext, type TenderPanel, write } from './panel';
import { drawPanel, methodTiles, part, render } from './panel-view';
import { type PaymentFields, paymentBody } from './payment-body';
import { choosePoints } from './points-picker';
import { clearDraft, rememberedChoice, type TenderChoice } from './remembered-choice';
import { openPicker } from './tender-picker';

export interface TenderController {
  /** Opens the list of methods. */
  choose: () => void;
  /** Does what the method's tile does. */
  chooseKey: (key: string) => void;
  /** Takes a method that the dialog has chosen. */
  setMethod: (key: string) => void;
  render: () => void;
  method: () => PaymentMethod | null;
  /** The request that records the payment; fails with a message for the cashier. */
  body: (fields: PaymentFields) => PaymentRequest;
  choosePoints: (key?: string) => void;
  /** Forgets what was entered for the bill. */
  clear: () => void;
}

/** Takes over how the bill is paid. The cashier's earlier choice for it comes back. */
export function mount(form: HTMLFormElement, context: TenderContext): TenderController {
  const { order, methods } = context;
  const panel: TenderPanel = {
    form,
    context,
    due: balanceDue(order),
    groups: methodGroups(methods),
    method: null,
    keepTip: false,
    render: () => render(panel),
    chooseKey: key => chooseKey(panel, key),
  };
  const remembered = rememberedChoice(order);
  drawPanel(panel);
  draw(region(form, 'checkout-method-tiles'), methodTiles(panel));
  listen(panel);
  // The form of the payment before may have been pressed until this one came: its amount is taken.
  const isPaidSince = remembered?.paid !== undefined && remembered.paid !== Number(order.paid_total);
  if (remembered && !isPaidSince) restore(panel, remembered);
  panel.render();
  return {
    choose: () => chooseMethod(panel, listedMethods(methods)),
    chooseKey: panel.chooseKey,
    setMethod: key => setMethod(panel, key),
    render: panel.render,
    method: () => panel.method,
    body: fields => {
      const payment = paymentBody(fields, { ...panel, pointValue: pointWorth(panel), held: heldByPayer(panel) });
      requireCredit(panel, payment);
      return payment;
    },
    choosePoints: key => choosePoints(panel, key),
    clear: () => clearDraft(order),
  };
}

/** Cards, accounts and points are chosen first; every other method pays at once. */
function chooseKey(panel: TenderPanel, key: string): void {
  const type = enabledMethod(panel, method => method.key === key)?.type;
  if (type === 'member_card') void chooseCard(panel);
  else if (type === 'credit') chooseAccount(panel, key);
  else if (type === 'points') choosePoints(panel, key);
  else choose(panel, key);
}

function listen(panel: TenderPanel): void {
  const { form, groups } = panel;
  region(form, 'checkout-method-tiles').addEventListener('click', event => {
    const tile = (event.target as Element).closest<HTMLElement>('button');
    if (tile?.dataset['methodKey']) panel.chooseKey(tile.dataset['methodKey']);
    else if (tile) chooseMethod(panel, groups.other);
  });
  form.querySelector('[data-tender-clear]')!.addEventListener('click', () => clearTender(panel));
  part(form, 'choose-points').addEventListener('click', () => choosePoints(panel));
  part(form, 'received').addEventListener('click', () => {
    // What a keyboard types takes the place of the amount, which the field doesn't show.
    field(form, 'amount')!.focus({ preventScroll: true });
    field(form, 'amount')!.select();
  });
  const keepChange = field(form, 'keep_change_as_tip')!;
  keepChange.addEventListener('change', () => {
    panel.keepTip = keepChange.checked;
    panel.render();
  });
  for (const name of ['amount', 'points_used']) field(form, name)?.addEventListener('input', panel.render);
}

function restore(panel: TenderPanel, remembered: TenderChoice): void {
  const { form, context, due } = panel;
  const { methodKey = '', amount, due: dueThen, points, keepTip, memberId, cardId, accountId } = remembered;
  if (!enabledMethod(panel, ({ key }) => key === methodKey)) return;
  if (memberId) write(panel, 'member_id', memberId);
  context.syncMember();
  if (cardId) {
    write(panel, 'member_card_account_id', cardId);
    field(form, 'member_card_account_id')?.dispatchEvent(new Event('change', { bubbles: true }));
  }
  choose(panel, methodKey);

  // Whoever wanted to pay everything still does, whatever has become of the bill.
  const wantedAll = amount !== undefined && Number(amount) === Number(dueThen);
  setAmount(form, affordable(panel, wantedAll ? String(due) : (amount ?? String(due))));
  write(panel, 'points_used', points ?? '0');
  if (panel.method?.type === 'credit' && accountId) write(panel, 'receivable_account_id', accountId);
  panel.keepTip = !!keepTip && panel.method?.type === 'cash';
}

/** Where the service hears of it later, the receipt would be out before it says no. */
function requireCredit({ method, context }: TenderPanel, { amount, receivable_account_id: id }: PaymentRequest): void {
  const left = method?.type === 'credit' ? rowById(context.accounts, id)?.available_credit : null;
  if (left != null && !covers(Number(left), amount)) throw new Error('This customer has no credit for so much.');
}

/** A card pays no more than it holds. */
function affordable(panel: TenderPanel, amount: string): string {
  const held = heldByPayer(panel);
  return held === undefined ? amount : String(Math.max(0, Math.min(Number(amount), panel.due, held)));
}

/** Lets the cashier choose among methods, or leave without a payment. */
function chooseMethod({ context, chooseKey }: TenderPanel, methods: readonly PaymentMethod[]): void {
  const { tr } = context;
  const choices = methods.map(
    ({ key, name }) => html`<button type="button" class="button" data-key="${key}">${tr(name)}</button>`,
  );
  const picker = openPicker(
    'Payment',
    html`<div class="picker-list tiles"><button type="button" class="button wide" data-leave>${tr('Leave unpaid')}</button>${raw(choices)}</div>`,
    tr,
    'method-picker',
  );
  picker.root.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-key], [data-leave]');
    if (!button) return;
    picker.close();
    const { key } = button.dataset;
    if (key === undefined) context.leaveUnpaid();
    else chooseKey(key);
  });
}
