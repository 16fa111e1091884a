import { esc } from '../../../shared/page/html';
import type { Channel, Order, SalesType } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { rowById, sameId } from '../../../shared/row-by-id';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { salesTypeRows } from '../../ticket/channel/ticket-sales-type';
import { leaveTicket, nextGuest } from '../../ticket/ticket-in-hand';
import { billChangeDialog } from './bill-change-markup';
import { showRefusal, showSavedBill, takeSavedBill } from './current-bill';

/** Moves the bill on the floor to another table or sales type, or corrects whom it is for. */
export function openPlacedOrderChange(orderId: number): void {
  const order = state.cashierTableOrder;
  if (!order || !sameId(order.id, orderId)) return;
  const types = salesTypeRows(state.posData!);
  modal(billChangeDialog(order, types, startingType(order, types), state.posData!.tables));
  const form = $<HTMLFormElement>('#bill-change-form')!;
  const button = $<HTMLButtonElement>('#save-bill-change')!;
  const type = () => rowById(types, new FormData(form).get('sales_type_id') as string);
  const refresh = () => showFieldsOf(form, type()?.channel);
  globalThis.NalvoMultiMenuEditor?.bindSalesTypeFields(form, types, esc, tr, refresh);
  form.addEventListener('change', refresh);
  refresh();
  $('#cancel-bill-change')!.addEventListener('click', () => closeModal());
  form.addEventListener('submit', event => {
    event.preventDefault();
    const chosen = type();
    if (chosen && !button.disabled) void withButtonOff(button, () => save(order, chosen, form));
  });
}

function startingType(order: Order, types: SalesType[]): SalesType | undefined {
  const ofChannel = types.filter(({ channel }) => channel === order.channel);
  return rowById(types, order.sales_type_id) ?? ofChannel.find(({ platform }) => !platform) ?? ofChannel[0] ?? types[0];
}

/** Only guests who stay have a table, and only a delivery has somewhere to go. */
function showFieldsOf(form: HTMLFormElement, channel: Channel | undefined): void {
  const table = $<HTMLSelectElement>('[name="table_id"]', form)!;
  table.closest<HTMLElement>('.labelled-field')!.hidden = channel !== 'dine_in';
  table.required = channel === 'dine_in';
  $<HTMLFieldSetElement>('fieldset', form)!.hidden = channel !== 'delivery';
  for (const name of ['customer_name', 'address'])
    $<HTMLInputElement>(`[name="${name}"]`, form)!.required = channel === 'delivery';
}

async function save(order: Order, { id, channel }: SalesType, form: HTMLFormElement): Promise<void> {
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
  const sent: SentTo<'PATCH /api/orders/{id}'> = {
    expected_update_time: order.update_time,
    ...wanted,
    ...(channel === 'delivery' && { delivery }),
  };
  let changed: Order;
  try {
    const request = { method: 'PATCH', body: JSON.stringify(sent) };
    changed = (await sendBillChange<ReplyTo<'PATCH /api/orders/{id}'>>(order, `/api/orders/${order.id}`, request)).data;
  } catch (failure) {
    await showRefusal(failure, order);
    return;
  }
  if (form.isConnected) closeModal();
  if (takeSavedBill(changed)) followBill(changed);
  toast(`${changed.order_number} updated.`);
  await showSavedBill();
}

/** The ticket beside the bill goes along with it, as far as the floor does. */
function followBill({ channel, sales_type_id = null, table_id }: Order): void {
  if (channel === 'dine_in')
    Object.assign(state.cartMeta, { channel, sales_type_id, table_id: String(table_id ?? '') });
  // One that adds to the bill waits for whoever opens that again.
  else leaveTicket(nextGuest());
}
