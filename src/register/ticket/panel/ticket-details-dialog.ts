import { html, type Markup, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { onBill, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { replaceBill } from '../open-bill';
import { requestCartPreview } from '../prices/cart-preview';
import { refuseWhileSending } from '../ticket-state';
import { syncCartMeta } from './ticket-header-fields';
import { paintCartPanel } from './ticket-panel';

const LONGEST_MEMO = 850;
const MOST_GUESTS = 999;
const GIVE_UP_AFTER_MS = 10_000;

/** Guests, table and memo of the ticket; or only its memo. */
export function openTicketDetails(memoOnly = false): void {
  if (refuseWhileSending()) return;
  syncCartMeta();
  const { cart, editingOrderId } = state;
  const sameOwner = noteOwner();
  const isCurrent = () => sameOwner() && state.cart === cart && state.editingOrderId === editingOrderId;
  const dineIn = state.cartMeta.channel === 'dine_in';
  const movesBill = !!editingOrderId && !memoOnly && dineIn;
  modal({
    title: memoOnly ? tr('Memo') : tr('Edit order'),
    subtitle: movesBill ? movesBillText() : tr('Changes apply to the current unsent ticket.'),
    body: html`<form id="ticket-details-form" class="ticket-details">
      ${raw(!memoOnly && guestAndTableFields(dineIn))}
      <label class="labelled-field"><span>${tr('Memo')}</span><span class="field"><textarea name="notes" rows="3" maxlength="${LONGEST_MEMO}" data-no-translate ${memoOnly && 'autofocus'}>${state.cartMeta.notes}</textarea></span></label>
    </form>`,
    footer: html`<button type="button" class="button" id="cancel-details">${tr('Cancel')}</button>
      <button type="submit" form="ticket-details-form" class="button primary" id="save-details">${tr('Save')}</button>`,
  });
  const form = $<HTMLFormElement>('#ticket-details-form')!;
  const save = $<HTMLButtonElement>('#save-details')!;
  const cancel = $<HTMLButtonElement>('#cancel-details')!;
  cancel.addEventListener('click', () => closeModal());
  form.addEventListener('submit', async event => {
    event.preventDefault();
    if (save.disabled || !isCurrent()) return;
    const values = new FormData(form);
    const tableId = Number(values.get('table')) || null;
    save.disabled = true;
    cancel.disabled = true;
    try {
      if (movesBill) await savePlacedTicketTable(editingOrderId, tableId, isCurrent);
      // Somebody may have closed the dialog, but the bill has moved: its ticket goes with it.
      if (!isCurrent()) return;
      syncCartMeta();
      state.cartMeta.notes = String(values.get('notes'));
      if (!memoOnly)
        Object.assign(state.cartMeta, {
          guest_count: Number(values.get('guests')),
          table_id: tableId ? String(tableId) : '',
        });
      if (form.isConnected) closeModal();
      paintCartPanel();
      void requestCartPreview();
    } catch (failure) {
      if (isCurrent()) toast((failure as Error).message, 'error');
    } finally {
      save.disabled = false;
      cancel.disabled = false;
    }
  });
}

function movesBillText(): string {
  return languageText({
    en: 'Save to update the table on the existing bill.',
    id: 'Simpan untuk mengganti meja pada tagihan ini.',
    'zh-CN': '保存后将更新现有账单的桌号。',
  });
}

function guestAndTableFields(dineIn: boolean): Markup {
  const { guest_count, table_id } = state.cartMeta;
  return html`<label class="labelled-field"><span>${tr('Persons')}</span><span class="field"><input name="guests" type="number" inputmode="numeric" min="1" max="${MOST_GUESTS}" step="1" required value="${guest_count || 1}"></span></label>
    <label class="labelled-field"><span>${tr('Table')}</span><span class="field"><select name="table"${raw(!dineIn && html` disabled`)}>${raw(tableChoices(table_id))}</select></span></label>`;
}

export function tableChoices(selected: number | string): Markup {
  const tables = (state.posData?.tables ?? []).filter(({ active }) => active);
  const choices = tables.map(
    ({ id, name }) =>
      html`<option value="${id}" data-no-translate${raw(sameId(id, selected) && html` selected`)}>${name}</option>`,
  );
  return html`<option value="">${tr('No table')}</option>${raw(choices)}`;
}

/** Moves the placed bill that the ticket adds to. */
export async function savePlacedTicketTable(
  orderId: number,
  tableId: number | null,
  isCurrent: () => boolean,
): Promise<void> {
  const order = state.order;
  if (!isBill(order, orderId)) throw new Error(tr('Order not found in this outlet.'));
  if (tableOf(order) === tableId) return;
  if (!can('orders', 'update')) throw new Error(tr('Your role cannot change the table for this order.'));
  if (orderId < 0 && !offline.localFirstEnabled())
    throw new Error(tr('Wait for this saved bill to synchronize before changing its table.'));

  const sent: SentTo<'PATCH /api/orders/{id}'> = { table_id: tableId, expected_update_time: order.update_time };
  const body = JSON.stringify(sent);
  const arrived = onBill(orderId, now => {
    if (now.update_time === order.update_time) return null;
    return tableOf(now) === tableId ? { data: now } : undefined;
  });
  const lookFirst = tr('The saved table could not be confirmed. Reopen the order to check it.');
  const options = { method: 'PATCH', body, timeoutMs: GIVE_UP_AFTER_MS, arrived, lookFirst };
  const { data } = await sendBillChange<ReplyTo<'PATCH /api/orders/{id}'>>(order, `/api/orders/${orderId}`, options);
  if (!isCurrent()) return;
  if (!isBill(data, orderId) || tableOf(data) !== tableId)
    throw new Error(tr('The saved table could not be confirmed. Reopen the order to check it.'));
  replaceBill(data);
  const known = state.posData?.orders ?? [];
  const place = known.findIndex(({ id }) => Number(id) === orderId);
  if (place >= 0) known[place] = data;
  orders.invalidatePosTransactionData();
}

function isBill(order: Order | null, id: number): order is Order {
  return sameId(order?.id, id) && sameId(order?.store_id, state.storeId);
}

function tableOf({ table_id }: Order): number | null {
  return Number(table_id) || null;
}
