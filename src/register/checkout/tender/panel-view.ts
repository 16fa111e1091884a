/*
 * Draws the tender panel into the payment form and keeps it in step with the form's fields.
 * `drawPanel` has to come first, as it makes the `data-tender` parts that `render` looks up.
 * `render` then shows or hides those parts for the chosen method, works out the amounts from what
 * is typed, and ends by remembering the entry for the order. The form fields and the panel's
 * `method` and `keepTip` are the source; the drawn texts are only derived from them.
 */
import { showAlert } from '../../../shared/checkout/layer';
import { field, methodIcon, payKey, region } from '../../../shared/checkout/payment-form';
import { money } from '../../../shared/money/money';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { expectedEarnedPoints } from './expected-points';
import { heldByPayer, pointWorth, read, type TenderContext, type TenderPanel } from './panel';
import { firstPointPayer, pointCapacity } from './point-capacity';
import { receivedLabel } from './received-label';
import { rememberChoice } from './remembered-choice';
import { preview, type TenderPreview } from './tender-preview';

/** Draws the panel in place of the amount due. The dialog's amount field and its confirm button stay. */
export function drawPanel({ form, context, due }: TenderPanel): void {
  const { tr } = context;
  const host = region(form, 'checkout-due');
  // This field and the confirm button are looked up before the region is redrawn, so the
  // references hold even if they sit inside it.
  const amount = field(form, 'amount')!.closest('label')!;
  const confirm = region(form, 'confirm-payment');
  const reason = form.querySelector('.complimentary-reason-field');
  draw(
    host,
    html`<header class="tender-head" data-tender="head">
        <h2 data-tender="method"></h2>
        <button type="button" class="modal-close" data-tender-clear aria-label="${tr('Clear payment method')}">×</button>
      </header>
      <p class="tender-due"><span>${tr('Receivable')}</span><strong>${owed(due, context)}</strong></p>
      <button type="button" class="tender-line" data-tender="received"><span>${receivedLabel(tr)}</span><strong data-tender="received-amount"></strong></button>
      <div class="tender-line good" data-tender="change">
        <span>${tr('Cash change')}</span><strong data-tender="change-amount"></strong>
        <label class="tick"><input type="checkbox" name="keep_change_as_tip"><span>${tr('Keep the change as tip')}</span></label>
      </div>
      <p class="tender-line warn" data-tender="missing"><span>${tr('Still to pay')}</span><strong data-tender="missing-amount"></strong></p>
      <div class="tender-points" data-tender="points">
        <button type="button" class="button" data-tender="choose-points"><span>${tr('Points')} ▾</span><strong data-tender="used"></strong></button>
        <p><span>${tr('Give')}</span><strong data-tender="earned"></strong></p>
      </div>
      <div data-tender="reason"></div>
      <p class="checkout-alert" role="alert" hidden></p>`,
  );
  host.classList.add('tender');
  amount.classList.add('checkout-received-amount');
  confirm.textContent = tr('Continue to pay');
  // Prepending and appending move the existing elements rather than copy them, so they keep their
  // value and listeners.
  host.prepend(amount);
  host.append(confirm);
  // Not every form has this field; without it the part stays empty.
  if (reason) part(form, 'reason').append(reason);
}

export function methodTiles({ groups, context }: TenderPanel): Markup {
  const { tr, icon } = context;
  // `mark` is the attribute that tells the tiles apart, with its leading space. `render` finds the
  // method tiles by it to mark the active one.
  const tile = (name: string, label: string, mark: Markup) =>
    html`<button type="button" class="button method"${raw(mark)}>${raw(icon?.(name))}<span>${label}</span></button>`;
  return html`${raw(groups.primary.map(method => tile(methodIcon(method.type), tr(method.name), html` data-method-key="${method.key}"`)))}
    ${raw(tile('more', tr('Others'), html` data-tender-others`))}`;
}

/** Brings the panel in step with the form, and remembers what was entered. */
export function render(panel: TenderPanel): void {
  const { form, context, method } = panel;
  const { tr } = context;
  region(form, 'checkout-due').classList.toggle('selected', !!method);
  // With a method chosen, the pay key below takes over and is labelled "Confirm".
  region(form, 'confirm-payment').hidden = !!method;
  part(form, 'method').textContent = method ? tr(method.name) : '';
  // An empty field reads as '', which becomes 0: no member pays, and the points stay hidden.
  const memberPays = Number(read(panel, 'member_id')) > 0;
  show(form, 'head', !!method);
  show(form, 'received', !!method);
  show(form, 'points', !!method && method.type !== 'free' && memberPays);
  show(form, 'reason', method?.type === 'free');

  const pay = payKey(form);
  pay.textContent = tr(method ? 'Confirm' : 'Pay');
  pay.setAttribute('aria-label', tr(method ? 'Confirm payment' : 'Pay'));
  for (const tile of form.querySelectorAll<HTMLElement>('[data-method-key]')) {
    const chosen = tile.dataset['methodKey'] === method?.key;
    tile.classList.toggle('active', chosen);
    tile.setAttribute('aria-pressed', String(chosen));
  }
  // The panel's flag sets the tick, so a method change that resets `keepTip` also clears the box.
  field(form, 'keep_change_as_tip')!.checked = panel.keepTip;
  showAmounts(panel);
  remember(panel);
}

function showAmounts(panel: TenderPanel): void {
  const { form, context, method, due } = panel;
  const { idr, number, order } = context;
  const entry = previewOf(panel);
  // A free bill counts as received in full. When the entry is invalid, the typed amount is shown
  // instead, and one that isn't a number becomes 0 below.
  const received = method?.type === 'free' ? due : (entry?.received ?? Number(read(panel, 'amount')));
  part(form, 'received-amount').textContent = idr(received || 0);
  // With 100000 due, 20000 paid in points and 50000 in money, 30000 is missing, so the line shows
  // and the change stays hidden. Without a method or a valid entry nothing is reported as missing.
  const missing = method && entry ? money(due - entry.pointsAmount - entry.amount) : 0;
  show(form, 'missing', missing > 0);
  part(form, 'missing-amount').textContent = owed(missing, context);
  show(form, 'change', method?.type === 'cash' && missing <= 0);
  part(form, 'change-amount').textContent = idr(entry?.change ?? 0);
  part(form, 'used').textContent = number(Number(read(panel, 'points_used')) || 0);

  // The amounts come from the checked entry, not the raw fields; an invalid entry counts as 0.
  const earned = expectedEarnedPoints({
    order,
    method,
    amount: entry?.amount ?? 0,
    pointsAmount: entry?.pointsAmount ?? 0,
    primaryMember: context.primaryMember(),
    primaryWallet: context.primaryWallet(),
    cardId: read(panel, 'member_card_account_id'),
    pointRules: context.pointRules,
  });
  // Null means that the points can't be told, which must not look like a certain 0.
  part(form, 'earned').textContent = earned === null ? '—' : number(earned);
  // Stays usable if the points of the current payer are allowed or another payer of points is
  // found.
  part<HTMLButtonElement>(form, 'choose-points').disabled = !pointCapacity(panel).allowed && !firstPointPayer(panel);
}

/** In whole rupiah, the rest of a bill could look paid. */
function owed(amount: number, { tr, idr }: TenderContext): string {
  // For example 0.4 rounds to 0 and gets the text, 0.5 rounds to 1 and is written as an amount,
  // and a true 0 is written as 0.
  return amount > 0 && !Math.round(amount) ? tr('Less than Rp1') : idr(amount);
}

/** Nothing for an entry that can't be a payment; the alert line says why. */
function previewOf(panel: TenderPanel): TenderPreview | undefined {
  const { form, context, due, method, keepTip } = panel;
  const host = region(form, 'checkout-due');
  const [received, points] = [read(panel, 'amount'), read(panel, 'points_used')];
  try {
    // `held` is undefined unless a customer's credit or a member card pays.
    const worth = { pointValue: pointWorth(panel), held: heldByPayer(panel) };
    const entry = preview({ due, method, received, points, keepTip, ...worth });
    showAlert(host);
    return entry;
  } catch (failure) {
    // The message of the error is itself the text to translate, so whatever is thrown in this
    // block reaches the cashier.
    showAlert(host, context.tr((failure as Error).message));
    return undefined;
  }
}

function remember(panel: TenderPanel): void {
  const { context, method, due, keepTip } = panel;
  // Keeps the fields as typed, even when the preview refused them, so an unfinished entry is
  // remembered too. An empty `methodKey` stands for no method.
  rememberChoice(context.order, {
    methodKey: method?.key ?? '',
    amount: read(panel, 'amount'),
    due,
    paid: Number(context.order.paid_total),
    points: read(panel, 'points_used'),
    keepTip,
    memberId: read(panel, 'member_id'),
    cardId: read(panel, 'member_card_account_id'),
    accountId: read(panel, 'receivable_account_id'),
  });
}

/** Parts of the panel that change, by the name in `data-tender`. */
export function part<Found extends HTMLElement = HTMLElement>(form: Element, name: string): Found {
  // The result is asserted, not checked: a name that `drawPanel` doesn't draw gives null, and its
  // caller fails.
  return form.querySelector<Found>(`[data-tender="${name}"]`)!;
}

function show(form: Element, name: string, shown: boolean): void {
  // Hidden parts stay in the form, so later lookups still find them and their texts can be set
  // while out of sight.
  part(form, name).hidden = !shown;
}
