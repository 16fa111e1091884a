/*
 * Lets staff edit guests, table and memo in a dialog, either for the unsent ticket or for a placed
 * bill that the ticket adds to. Values are read from state.cartMeta when the dialog opens and kept
 * as a baseline, against which the submitted form is compared. The result then goes one of two
 * ways: into state.cartMeta, or through changeBillHead to the placed bill, with guests and table
 * sent before the memo. The cart, the edited order and the note owner are remembered at opening,
 * so a late reply can't touch a ticket that has since taken their place.
 */
import { withNotes } from '../../../shared/order-notes';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { ask } from '../../../shared/screen/layer';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { showRefusal } from '../../workspace/bill/current-bill';
import { addItemsToTableOrder } from '../../workspace/floor/add-items-to-bill';
import { type BillFields, billSays, changeBillHead, HEAD_SAVED_MS, sendBillFields } from '../bill-head';
import { tableOpenOrder } from '../placed-order-rules';
import { requestCartPreview } from '../prices/cart-preview';
import { extendedOrder, refuseWhileSending } from '../ticket-state';
import { syncCartMeta } from './ticket-header-fields';
import { paintCartPanel } from './ticket-panel';

const LONGEST_MEMO = 850;
const MOST_GUESTS = 999;

/** Guests, table and memo of the ticket, or of the placed bill that it adds to; or only the memo. */
export function openTicketDetails(memoOnly = false): void {
  if (refuseWhileSending()) return;
  // Must run before cartMeta is read below: what stands in the panel's fields replaces the values
  // there.
  syncCartMeta();
  const { cart, editingOrderId } = state;
  const bill = extendedOrder();
  const sameOwner = noteOwner();
  // Compares the cart by identity, not by content: lines may change while the dialog is open, but
  // another array means another ticket.
  const isCurrent = () => sameOwner() && state.cart === cart && state.editingOrderId === editingOrderId;
  const dineIn = state.cartMeta.channel === 'dine_in';
  const { guest_count, table_id, notes = '' } = state.cartMeta;
  // Brought to the same form that detailsIn returns, so that plain !== works later: a table "4"
  // becomes 4, "" becomes null, and no guests count as 1.
  const shown: Details = { guest_count: guest_count || 1, table_id: Number(table_id) || null };
  const mayChangeBill = can('orders', 'update');
  modal({
    title: memoOnly ? tr('Memo') : tr('Edit order'),
    subtitle:
      !editingOrderId || (memoOnly && !mayChangeBill)
        ? tr('Changes apply to the current unsent ticket.')
        : changesBillText(dineIn && !memoOnly),
    body: html`<form id="ticket-details-form" class="ticket-details">
      ${raw(!memoOnly && guestAndTableFields(dineIn))}
      <label class="labelled-field"><span>${tr('Memo')}</span><span class="field"><textarea name="notes" rows="3" maxlength="${LONGEST_MEMO}" data-no-translate ${memoOnly && 'autofocus'}>${notes}</textarea></span>${raw(!!bill?.notes && mayChangeBill && memoHint())}</label>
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
    // A second submit does nothing while the first is still waiting.
    if (save.disabled || !isCurrent()) return;
    const details = detailsIn(form);
    // The memo is split off because it is added to a bill's text, while guests and table replace
    // what the bill says.
    const { notes: memo, ...changes } = details;
    // Whoever may only order has a memo for what comes next.
    const onTicket = !editingOrderId || (!mayChangeBill && billSays(shown, changes));
    save.disabled = true;
    cancel.disabled = true;
    try {
      const taken = editingOrderId ? null : billAtNewTable(details, shown);
      // Declining leaves the ticket as it was and the dialog open; the finally block makes its
      // buttons usable again.
      if (taken && !(await asksToJoin())) return;
      if (!onTicket) {
        // Guests and table go first. If the memo then fails and Save is pressed again,
        // savePlacedTicket finds the bill already saying this and sends nothing twice.
        await savePlacedTicket(editingOrderId, changesOf(changes, shown));
        if (memo.trim()) await addToBillMemo(bill!, memo);
      }
      // Somebody may have closed the dialog, but the bill has changed: its ticket goes with it.
      if (!isCurrent()) return;
      if (onTicket) keepOnTicket(details);
      else state.cartMeta.notes = '';
      // By now the dialog may be gone, and closeModal doesn't say which one it closes.
      if (form.isConnected) closeModal();
      // The panel has to show the new values before the next syncCartMeta, which would otherwise
      // read the old table and guests back into the ticket.
      paintCartPanel();
      if (taken) await addItemsToTableOrder(taken.id);
      else void requestCartPreview();
    } catch (failure) {
      if (!isCurrent()) return;
      if (bill) await showRefusal(failure, bill);
      else toast((failure as Error).message, 'error');
    } finally {
      save.disabled = false;
      cancel.disabled = false;
    }
  });
}

/**
 * A missing key means the field was not asked for, while a table_id of null means that no table
 * was chosen.
 */
type Details = Pick<BillFields, 'table_id' | 'guest_count'>;
type TypedDetails = Details & { notes: string };

/**
 * With only the memo shown there is no guests field, so guests and table stay out of the result. A
 * disabled select isn't part of FormData either, so outside dine-in the table comes back as null.
 */
function detailsIn(form: HTMLFormElement): TypedDetails {
  const values = new FormData(form);
  const notes = String(values.get('notes'));
  if (!values.has('guests')) return { notes };
  return { notes, guest_count: Number(values.get('guests')), table_id: Number(values.get('table')) || null };
}

/**
 * Keeps only what differs from the baseline: with 1 guest at table 4 shown, 6 guests at table 4
 * gives just guest_count 6.
 */
function changesOf(details: Details, shown: Details): Details {
  return Object.fromEntries(Object.entries(details).filter(([name, value]) => value !== shown[name as keyof Details]));
}

/**
 * Syncs first and then lays the typed values over it; the other way round the panel's old fields
 * would win. The ticket holds its table as text, so 5 becomes "5" and null becomes "", while a
 * missing table_id leaves the table alone.
 */
function keepOnTicket({ table_id, ...details }: TypedDetails): void {
  syncCartMeta();
  Object.assign(state.cartMeta, details, table_id !== undefined && { table_id: String(table_id ?? '') });
}

/** The field is for what is new. */
function memoHint(): Markup {
  const text = 'Added to the bill\'s memo. To change what it says, open the bill and choose "Edit order", "Change".';
  return html`<small>${tr(text)}</small>`;
}

/** Guests who sit there already would get a second bill. What was sent without an answer may be that bill itself. */
function billAtNewTable({ table_id }: Details, shown: Details): Order | null {
  // Going from table 4 to 5 counts as a move; keeping 4 or choosing no table doesn't.
  const moves = !!table_id && table_id !== shown.table_id && !state.cartMeta.localPlacement?.sent;
  return moves && state.posData ? tableOpenOrder(state.posData, table_id) : null;
}

function asksToJoin(): Promise<boolean> {
  const title = tr('This table has an open bill.');
  return ask({ host: $('#modal-root')!, tr, title, yes: tr('Add to the bill') });
}

function changesBillText(movesIt: boolean): string {
  if (!movesIt) return tr('Changes apply to the placed bill.');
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

/**
 * Also fills the destination list when a ticket is split. Without loaded data only "No table" is
 * offered.
 */
export function tableChoices(selected: number | string): Markup {
  const tables = (state.posData?.tables ?? []).filter(({ active }) => active);
  const choices = tables.map(
    ({ id, name }) =>
      html`<option value="${id}" data-no-translate${raw(sameId(id, selected) && html` selected`)}>${name}</option>`,
  );
  return html`<option value="">${tr('No table')}</option>${raw(choices)}`;
}

/** Changes the placed bill that the ticket adds to. */
export async function savePlacedTicket(orderId: number, fields: BillFields): Promise<void> {
  const order = state.order;
  if (!isBill(order, orderId)) throw new Error(tr('Order not found in this outlet.'));
  // Comes before the permission check, so saving without a change is no error for a role that may
  // not update orders.
  if (billSays(order, fields)) return;
  // Null counts as a move too: it takes the bill off its table.
  const moves = fields.table_id !== undefined;
  if (!can('orders', 'update'))
    throw new Error(
      tr(
        moves ? 'Your role cannot change the table for this order.' : 'You do not have permission to adjust this bill.',
      ),
    );
  // Bills with a negative id are still waiting to be synchronized; only a change of table has to
  // wait for that, not one of guests.
  if (moves && orderId < 0 && !offline.localFirstEnabled())
    throw new Error(tr('Wait for this saved bill to synchronize before changing its table.'));

  const unconfirmed = tr('The saved table could not be confirmed. Reopen the order to check it.');
  // The request is built from the bill handed to the callback, which can be newer than the one
  // read above.
  await changeBillHead(order, async newest => {
    const options = { timeoutMs: HEAD_SAVED_MS, ...(moves && { lookFirst: unconfirmed }) };
    const changed = await sendBillFields(newest, fields, options);
    // The reply has to prove the move: if table 5 was asked for and the bill comes back at table
    // 4, this counts as unconfirmed. Without a move only the bill's identity is checked.
    if (!isBill(changed, orderId) || (moves && (Number(changed.table_id) || null) !== fields.table_id))
      throw new Error(unconfirmed);
    return changed;
  });
}

/** Adds lines to what the bill says, also where others have changed it a moment ago. */
async function addToBillMemo(bill: Order, memo: string): Promise<void> {
  // The text is joined inside the callback, so it extends the newest memo and not the one seen
  // when the dialog opened.
  await changeBillHead(bill, newest =>
    sendBillFields(newest, { notes: withNotes(newest.notes, memo) }, { timeoutMs: HEAD_SAVED_MS }),
  );
}

function isBill(order: Order | null, id: number): order is Order {
  return sameId(order?.id, id) && sameId(order?.store_id, state.storeId);
}
