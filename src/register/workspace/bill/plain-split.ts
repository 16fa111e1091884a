/*
 * Opens a dialog in which the cashier ticks lines of a bill, sets how much of each to move, and
 * picks a table and pricing for the two resulting bills. The form itself holds the choices until
 * the submit reads them back from the page, so rows and the submit have to agree on class and
 * field names. The request goes through requestSplit, which splits made on the checkout's own
 * screen use too. Its reply has two bills: the source becomes the bill at hand, and the separated
 * one is announced in a notice.
 */
import { lineDetails } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { quantityKind } from '../../../shared/prices/sale-units';
import type { Order, OrderLine, SplitBills } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { amountIn, decimalInput } from '../../../shared/screen/fields';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';
import { placedLineName } from '../../ticket/placed-line-name';
import { tableOpenOrder } from '../../ticket/placed-order-rules';
import { showRefusal, showSavedBill, takeSavedBill } from './current-bill';
import { requestSplit, tellSplit } from './split-bill';

/** Splits a bill without the checkout's own screen for it. */
export function openPlainSplit(bill: Order): void {
  // A table can be chosen when it is active, isn't the one the bill is on, and has no open order.
  // The new bill would otherwise land on a table where another one is still running.
  const tables = state.posData!.tables.filter(
    ({ id, active }) => active && !sameId(id, bill.table_id) && !tableOpenOrder(state.posData!, id),
  );
  // The submit button sits in the footer, outside the form, and belongs to it through its form
  // attribute. Renaming the form's id means changing that attribute and the lookup below. With
  // novalidate the browser doesn't enforce min, max or step, so submit checks the quantities
  // itself.
  modal({
    title: tr('Split bill/table'),
    subtitle: tr(
      'Move selected quantities to a separate unpaid bill. Choose pricing for each bill; the kitchen will not print the same items again.',
    ),
    body: html`<form id="split-form" class="bill-form" novalidate>
      <div class="bill-choice">${raw(bill.lines.map(splitRow))}</div>
      ${raw(pricingField('source_member_id', 'Original bill pricing', bill))}
      ${raw(pricingField('separated_member_id', 'Separate bill pricing', bill))}
      <label class="labelled-field"><span>${tr('Destination')}</span><span class="field"><select name="table_id">
        <option value="">${tr('Separate bill · no table')}</option>
        ${raw(tables.map(({ id, name }) => html`<option value="${id}" data-no-translate>${name}</option>`))}
      </select></span></label>
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-split">${tr('Cancel')}</button>
      <button type="submit" form="split-form" class="button primary" id="create-split">${tr('Create separate bill')}</button>`,
  });
  $('#cancel-split')!.addEventListener('click', () => closeModal());
  const form = $<HTMLFormElement>('#split-form')!;
  const button = $<HTMLButtonElement>('#create-split')!;
  // One listener on the form serves all rows, because change events bubble. Quantities and selects
  // fire it too, hence the check of the type before the row's quantity is switched on or off.
  form.addEventListener('change', ({ target }) => {
    const tick = target as HTMLInputElement;
    if (tick.type === 'checkbox') quantityOf(tick).disabled = !tick.checked;
  });
  // The browser would load the page anew without preventDefault. A submit that comes while the
  // button is off is dropped, so a split under way isn't sent a second time.
  form.addEventListener('submit', event => {
    event.preventDefault();
    if (!button.disabled) void submit(bill, form, button);
  });
}

/**
 * The quantity starts at one, or at the whole line when that is less: a line of 3 starts at 1, a
 * line of 0.4 at 0.4. It is disabled until the box is ticked.
 */
function splitRow(line: OrderLine): Markup {
  return html`<div class="split-row">
    <label class="choice with-box"><input type="checkbox" value="${line.id}"><span data-no-translate><span>${raw(placedLineName(line))}<small>${lineDetails(line)}</small></span></span></label>
    <span class="field"><input name="quantity" ${raw(decimalInput(Math.min(1, line.quantity), quantityKind(line.sale_unit)))} min="0.001" max="${line.quantity}" disabled aria-label="${tr('Quantity to split')}: ${line.item_name}"> / ${stockNumber(line.quantity)}</span>
  </div>`;
}

/**
 * The bill's own member comes first, then its guests, each id once. With member 7 and guests 7 and
 * 9 there are two options, and 7 is selected in both pricing fields. Without a member nothing is
 * marked, so the select falls to its first option, the normal price.
 */
function pricingField(name: string, label: string, bill: Order): Markup {
  const members = new Map<number, string>();
  const own = { member_id: Number(bill.member_id) || null, member_name: bill.member_name };
  for (const { member_id, ...person } of [own, ...(bill.guests ?? [])])
    if (member_id && !members.has(Number(member_id)))
      members.set(Number(member_id), person.member_name || ('name' in person && person.name) || tr('Member'));
  const options = [...members].map(([id, member]) => {
    const chosen = id === own.member_id && html` selected`;
    return html`<option value="${id}"${raw(chosen)} data-no-translate>${member} · ${tr('Member price')}</option>`;
  });
  return html`<label class="labelled-field"><span>${tr(label)}</span><span class="field"><select name="${name}">
    <option value="">${tr('Normal price')}</option>${raw(options)}
  </select></span></label>`;
}

function quantityOf(tick: Element): HTMLInputElement {
  return $<HTMLInputElement>('[name="quantity"]', tick.closest('.split-row')!)!;
}

async function submit(bill: Order, form: HTMLFormElement, button: HTMLButtonElement): Promise<void> {
  // Rows that aren't ticked are left out, whatever their quantity says.
  const lines = $$<HTMLInputElement>('[type="checkbox"]:checked', form).map(tick => ({
    id: Number(tick.value),
    quantity: Number(amountIn(quantityOf(tick))),
  }));
  // This has to be asked separately: every() is true for an empty list, so the check of the
  // quantities would let a split without lines pass.
  if (!lines.length) return toast(tr('Select at least one item.'), 'error');
  // A quantity that is no number becomes NaN, which fails this comparison just as zero does.
  if (!lines.every(({ quantity }) => quantity > 0))
    return toast(tr('Enter a valid quantity for every selected item.'), 'error');
  // The empty option gives 0 and with it null, which stands for no table or the normal price; "12"
  // gives 12.
  const chosen = (name: string) => Number($<HTMLSelectElement>(`[name="${name}"]`, form)!.value) || null;
  const sent: SentTo<'POST /api/orders/{id}/split'> = {
    expected_update_time: bill.update_time,
    table_id: chosen('table_id'),
    source_member_id: chosen('source_member_id'),
    separated_member_id: chosen('separated_member_id'),
    lines,
  };
  // It is made a string here because requestSplit parses the body again to learn which lines were
  // moved.
  const body = JSON.stringify(sent);
  await withButtonOff(button, async () => {
    let bills: SplitBills;
    try {
      bills = (await requestSplit(bill, `/api/orders/${bill.id}/split`, { method: 'POST', body })).data;
    } catch (failure) {
      await showRefusal(failure, bill);
      return;
    }
    // The reply can come after the dialog has given way to another one. Closing without this check
    // would then close that one.
    if (form.isConnected) closeModal();
    takeSavedBill(bills.source);
    tellSplit(bills.separated);
    await showSavedBill();
  });
}
