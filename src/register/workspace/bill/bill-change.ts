import { esc } from '../../../shared/page/html';
import type { Channel, Order, SalesType } from '../../../shared/records';
import { rowById, sameId } from '../../../shared/row-by-id';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { sendBillFields } from '../../ticket/bill-head';
import { salesTypesForBill } from '../../ticket/channel/ticket-sales-type';
import { deliveredCopy, replaceBill } from '../../ticket/open-bill';
import { leaveTicket, nextGuest } from '../../ticket/ticket-in-hand';
import { billChangeDialog } from './bill-change-markup';
import { showRefusal, showSavedBill, takeSavedBill } from './current-bill';

/** Moves the bill on the floor to another table or sales type, or corrects whom it is for. */
export function openPlacedOrderChange(orderId: number): void {
  const order = state.cashierTableOrder;
  if (order && sameId(order.id, orderId)) openBillChange(order);
}

/** The same for any bill. `back` shows its payment, from which this was opened, with the bill as it is by then. */
export function openBillChange(order: Order, back?: (bill: Order) => unknown): void {
  const types = salesTypesForBill(order, state.posData!);
  const dialog = billChangeDialog(order, types, startingType(order, types), state.posData!.tables);
  const leave = () => (back ? back(order) : closeModal());
  modal({ ...dialog, ...(back && { back: leave }) });
  const form = $<HTMLFormElement>('#bill-change-form')!;
  form.toggleAttribute('data-back-to-payment', !!back);
  const button = $<HTMLButtonElement>('#save-bill-change')!;
  const type = () => rowById(types, new FormData(form).get('sales_type_id') as string);
  const refresh = () => showFieldsOf(form, type()?.channel, !!order.table_id);
  globalThis.NalvoMultiMenuEditor?.bindSalesTypeFields(form, types, esc, tr, refresh);
  form.addEventListener('change', refresh);
  refresh();
  $('#cancel-bill-change')!.addEventListener('click', () => void leave());
  form.addEventListener('submit', event => {
    event.preventDefault();
    const chosen = type();
    if (chosen && !button.disabled) void withButtonOff(button, () => save(order, chosen, form, back));
  });
}

function startingType(order: Order, types: SalesType[]): SalesType | undefined {
  const ofChannel = types.filter(({ channel }) => channel === order.channel);
  return rowById(types, order.sales_type_id) ?? ofChannel.find(({ platform }) => !platform) ?? ofChannel[0] ?? types[0];
}

/** Only guests who stay have a table, and only a delivery has somewhere to go. */
function showFieldsOf(form: HTMLFormElement, channel: Channel | undefined, hadTable: boolean): void {
  const table = $<HTMLSelectElement>('[name="table_id"]', form)!;
  table.closest<HTMLElement>('.labelled-field')!.hidden = channel !== 'dine_in';
  // Guests at a counter may do without one.
  table.required = channel === 'dine_in' && hadTable;
  $<HTMLFieldSetElement>('fieldset', form)!.hidden = channel !== 'delivery';
  for (const name of ['customer_name', 'address'])
    $<HTMLInputElement>(`[name="${name}"]`, form)!.required = channel === 'delivery';
}

async function save(
  order: Order,
  { id, channel }: SalesType,
  form: HTMLFormElement,
  back?: (bill: Order) => unknown,
): Promise<void> {
  const fields = new FormData(form);
  const text = (name: string) => String(fields.get(name) ?? '');
  const delivery = Object.fromEntries(
    ['customer_name', 'customer_phone', 'address', 'province', 'city'].map(name => [name, text(name)]),
  );
  const wanted = {
    channel,
    sales_type_id: Number(id),
    table_id: (channel === 'dine_in' && Number(text('table_id'))) || null,
    guest_count: Number(text('guest_count')),
    notes: text('notes'),
  };
  let changed: Order;
  try {
    // Its payment may have opened before the service had the bill.
    changed = await sendBillFields(deliveredCopy(order), { ...wanted, ...(channel === 'delivery' && { delivery }) });
  } catch (failure) {
    await showRefusal(failure, order);
    return;
  }
  const isOpen = form.isConnected;
  if (isOpen && !back) closeModal();
  if (takeSavedBill(changed)) followBill(changed);
  else replaceBill(changed);
  toast(`${changed.order_number} updated.`);
  if (isOpen && back) await back(changed);
  else await showSavedBill();
}

/** The ticket beside the bill goes along with it, as far as the floor does. */
function followBill({ channel, sales_type_id = null, table_id }: Order): void {
  if (channel === 'dine_in')
    Object.assign(state.cartMeta, { channel, sales_type_id, table_id: String(table_id ?? '') });
  // One that adds to the bill waits for whoever opens that again.
  else leaveTicket(nextGuest());
}
