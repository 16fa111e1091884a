/*
 * Lists the lines of a placed bill as checkboxes and takes the ticked ones off in a single
 * revision. The bill is read once when the dialog opens, and both the rows and the later request
 * are built from that reading. Confirming checks the selection, closes the dialog, asks for a
 * reason and then hands the new quantities to `revisePlacedOrder`. Nothing is sent before the
 * reason step calls back.
 */
import { lineDetails } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { countOf } from '../../../shared/quantity';
import type { OrderLine } from '../../../shared/records';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';
import { withOperationReason } from '../../approvals/operation-reasons';
import { placedLineName } from '../../ticket/placed-line-name';
import { currentBill } from './current-bill';
import { revisePlacedOrder } from './line-revision';

/** Takes several items off a bill at once. */
export async function openPlacedBatchReturn(orderId: number): Promise<void> {
  const order = await currentBill(orderId);
  modal({
    title: 'Batch return',
    subtitle: `${order.order_number} · cancel selected placed items`,
    body: html`<div class="bill-choice">
      ${raw(order.lines.map(returnRow))}
      <p class="quiet">The selected items are removed from this bill and a kitchen change ticket is printed. To cancel every item, use Cancel order instead.</p>
    </div>`,
    footer: html`<button type="button" class="button" id="keep-items">Keep items</button>
      <button type="button" class="button danger" id="return-items">Cancel selected</button>`,
  });
  $('#keep-items')!.addEventListener('click', () => closeModal());
  $('#return-items')!.addEventListener('click', async () => {
    const ticked = $$<HTMLInputElement>('.bill-choice input:checked').map(({ value }) => Number(value));
    if (!ticked.length) return toast('Select at least one item.', 'error');
    if (ticked.length === order.lines.length) return toast('Use Cancel order to cancel the entire table.', 'error');
    const lines = order.lines.map(({ id, quantity }) => ({ id, quantity: ticked.includes(id) ? 0 : quantity }));
    closeModal();
    await withOperationReason(
      'cancel_item',
      'Cancel selected items',
      'Choose why these placed items are being cancelled.',
      {},
      reason => revisePlacedOrder(order, lines, reason, 'Selected items cancelled.'),
      false,
    );
  });
}

function returnRow(line: OrderLine): Markup {
  // `filter(Boolean)` drops a hold flag of 0 and empty details, so a separator stands only between
  // two texts that are there.
  const details = [line.kitchen_hold && tr('Hold'), lineDetails(line)].filter(Boolean);
  return html`<label class="choice with-box"><input type="checkbox" value="${line.id}"><span>
    <span data-no-translate>${raw(placedLineName(line))}<small>${details.join(' · ')}</small></span>
    <b>× ${stockNumber(countOf(line))}</b>
  </span></label>`;
}
