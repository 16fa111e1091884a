/*
 * Builds the dialog for changing the quantities of a placed bill: a row with a stepper for each
 * line, a picker for the reason, and the footer buttons. It returns markup and listens to nothing
 * itself. The editor finds the form, rows and buttons by the ids, classes, names and data-step
 * values set here, so a change to one must be made in both places. Rows stand in the order of the
 * bill's lines, and the editor pairs fields with lines by that position.
 */
import { lineDetails } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { quantityKind } from '../../../shared/prices/sale-units';
import type { Order, OrderLine } from '../../../shared/records';
import { decimalInput } from '../../../shared/screen/fields';
import { tr } from '../../../shell/texts/language';
import { operationReasonsFor } from '../../approvals/operation-reasons';
import { placedLineName } from '../../ticket/placed-line-name';

/**
 * The input's max, and also the bound to which the editor clamps steps and holds typed amounts.
 */
export const MOST_OF_A_LINE = 999_999;

export function itemEditorDialog({ order_number, lines }: Order): {
  title: string;
  subtitle: string;
  body: Markup;
  footer: Markup;
  wide: true;
} {
  // The save button stands outside the form and submits it through its form attribute. With
  // novalidate the browser doesn't stop the submit, so the editor gets the event and checks the
  // fields itself.
  return {
    title: tr('Edit items'),
    subtitle: order_number,
    wide: true,
    body: html`<form id="placed-items-form" class="placed-items" novalidate>
      <p class="quiet">${tr('Change quantities or set a quantity to 0 to remove it.')} ${tr('Totals are recalculated and kitchen change tickets are sent when you save.')}</p>
      <section aria-label="${tr('Order items')}">${raw(lines.map(itemRow))}</section>
      ${raw(reasonField())}
      <p class="note warn" id="placed-items-cleared" hidden>${tr('Removing every item requires cancelling the order. The cancellation confirmation will open next.')}</p>
    </form>`,
    footer: html`<button type="button" class="button" id="keep-placed-items">${tr('Keep order')}</button>
      <button type="submit" form="placed-items-form" class="button primary" id="save-placed-items">${tr('Save changes')}</button>`,
  };
}

function itemRow(line: OrderLine): Markup {
  const timed = line.timed_session && tr('Use timed-item controls to change this quantity.');
  // Empty parts are dropped before joining, so a line without details or a timed session shows no
  // stray dot.
  const details = [lineDetails(line), timed].filter(Boolean).join(' · ');
  return html`<div class="placed-item">
    <span data-no-translate>${raw(placedLineName(line))}<small>${details}</small></span>
    <div class="stepper">
      <button type="button" data-step="-1" aria-label="${tr('Decrease quantity')}">−</button>
      <input name="quantity" ${raw(decimalInput(line.quantity, quantityKind(line.sale_unit)))} min="0" max="${MOST_OF_A_LINE}" required aria-label="${tr('Quantity')}: ${line.item_name}">
      <button type="button" data-step="1" aria-label="${tr('Increase quantity')}">+</button>
    </div>
    <button type="button" class="button plain danger" data-step="remove">${tr('Remove')}</button>
  </div>`;
}

function reasonField(): Markup | null {
  const reasons = [...operationReasonsFor('cancel_item')].sort((one, other) => one.name.localeCompare(other.name));
  // Without reasons there is no select at all: the editor must cope with finding none, and then
  // sends null.
  if (!reasons.length) return null;
  return html`<label class="labelled-field">
    <span>${tr('Reason for reducing or removing items')}</span>
    <span class="field"><select name="reason">
      <option value="">${tr('Choose a reason')}</option>
      ${raw(reasons.map(({ id, name }) => html`<option value="${id}" data-no-translate>${name}</option>`))}
    </select></span>
  </label>`;
}
