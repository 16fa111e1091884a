/*
 * Lets the cashier put points on a bill, as the whole payment or next to another method. A payer
 * is settled first, then the limit for that payer decides between asking for a member, an alert
 * and the picker. What is confirmed there goes into the form's own fields, which the panel is then
 * drawn from. The limit is worked out anew at each of these steps, because it depends on who pays.
 */
import { alertLine } from '../../../shared/checkout/adjust-panel';
import { showAlert } from '../../../shared/checkout/layer';
import { field, region, setAmount } from '../../../shared/checkout/payment-form';
import { html, raw } from '../../../shared/page/html';
import { amountIn, decimalInput } from '../../../shared/screen/fields';
import { choose, clearTender } from './choosing';
import { enabledMethod, openAmount, read, type TenderPanel, write } from './panel';
import { firstPointPayer, lockedPayer, pointCapacity } from './point-capacity';
import { openPicker } from './tender-picker';

/** Lets a member of the bill pay with points: alone when a method is given or none is chosen, else beside it. */
export function choosePoints(panel: TenderPanel, methodKey?: string): void {
  const { context, form } = panel;
  settlePayer(panel);
  if (!context.wallet()?.member && context.canReadMembers !== false) {
    context.chooseMember();
  } else if (!pointCapacity(panel).allowed) {
    showAlert(region(form, 'checkout-due'), context.tr('Points are unavailable for this payment.'));
  } else {
    // Without a key, the first enabled points method matches. Its key is handed on only when
    // points are to pay alone; null leaves the chosen method in place.
    const method = enabledMethod(panel, ({ key, type }) => type === 'points' && key === (methodKey ?? key));
    if (method) openPointsPicker(panel, methodKey !== undefined || !panel.method ? method.key : null);
  }
}

/** Whoever paid with points before goes on paying; else somebody who can. */
function settlePayer(panel: TenderPanel): void {
  const { paymentMembers } = panel.context;
  const locked = lockedPayer(panel.context.order);
  // A member who has paid with points but is no longer among the bill's members is not put back.
  if (locked && paymentMembers.some(({ id }) => Number(id) === locked)) payWith(panel, locked);
  if (pointCapacity(panel).allowed) return;
  const payer = firstPointPayer(panel);
  // When nobody can pay, the payer stays as is and the caller shows the alert.
  if (payer) payWith(panel, payer);
}

function payWith(panel: TenderPanel, member: number | string): void {
  // Returning early for the same payer also keeps a card that is already chosen.
  if (read(panel, 'member_id') === String(member)) return;
  // The chosen card is somebody else's, and the new payer's own would be charged in its place.
  if (panel.method?.type === 'member_card') clearTender(panel);
  write(panel, 'member_id', member);
  panel.context.syncMember();
}

/** `alone`: the points method that pays by itself. */
function openPointsPicker(panel: TenderPanel, alone: string | null): void {
  const { tr, number } = panel.context;
  const picker = openPicker(
    'Points',
    html`<form class="picker-form">
      ${raw(payerChoice(panel))}
      <label class="labelled-field"><span>${tr('Points')}</span>
        <span class="field"><input ${raw(decimalInput(Number(read(panel, 'points_used')) || 0))} name="points" min="${alone ? 0.01 : 0}" step="0.01"></span>
        <small data-available></small></label>
      ${raw(alertLine)}
      <button type="submit" class="button strong">${tr('Confirm')}</button>
    </form>`,
    tr,
  );
  const points = picker.root.querySelector<HTMLInputElement>('[name="points"]')!;
  const refresh = () => {
    const { max, allowed } = pointCapacity(panel);
    points.max = String(Math.max(0, max));
    points.disabled = !allowed;
    picker.root.querySelector<HTMLButtonElement>('[type="submit"]')!.disabled = !allowed;
    picker.root.querySelector('[data-available]')!.textContent =
      `${tr('Available balance')}: ${number(Math.max(0, max))}`;
  };
  refresh();

  picker.root.querySelector('select')?.addEventListener('change', event => {
    const { value } = event.target as HTMLSelectElement;
    const locked = lockedPayer(panel.context.order);
    if (locked && locked !== Number(value)) return;
    payWith(panel, value);
    // The number was meant for the payer before. Where points pay alone the least is 0.01, so the
    // form can't be confirmed until a new number is entered.
    points.value = '0';
    refresh();
    panel.render();
  });
  picker.root.addEventListener('submit', event => {
    event.preventDefault();
    // Checked once more on submitting, since the Enter key or a script may get here without the
    // button.
    if (!pointCapacity(panel).allowed || !points.reportValidity()) return;
    payPoints(panel, amountIn(points), alone);
    picker.close();
    panel.render();
  });
}

function payerChoice(panel: TenderPanel) {
  const { paymentMembers, walletForMember, order, tr } = panel.context;
  // With fewer than two members there is no select, so the picker's change listener is never
  // attached.
  if (paymentMembers.length < 2) return null;
  const locked = lockedPayer(order);
  const options = paymentMembers.map(({ id, name }) => {
    // Where wallets can't be looked up, nobody is marked as unable; only the lock of an earlier
    // payment disables options then.
    const unable = !!walletForMember && !pointCapacity(panel, walletForMember(id) ?? null).allowed;
    const marks = [String(id) === read(panel, 'member_id') && html` selected`];
    marks.push((unable || (!!locked && locked !== Number(id))) && html` disabled`);
    return html`<option value="${id}"${raw(marks)}>${name || tr('Member')}</option>`;
  });
  return html`<label class="labelled-field"><span>${tr('Member paying')}</span>
    <span class="field"><select data-no-translate>${raw(options)}</select></span></label>`;
}

function payPoints(panel: TenderPanel, points: string, alone: string | null): void {
  // A browser leaves disabled fields out of the form's data, so the points would be missing from
  // the request.
  field(panel.form, 'points_used')!.disabled = false;
  write(panel, 'points_used', points);
  if (alone) choose(panel, alone);
  // Comes last, as the open amount depends on the points just written: with 85,000 due, 100 points
  // worth 100 each leave 75,000 for cash.
  if (panel.method?.type !== 'points') setAmount(panel.form, openAmount(panel));
}
