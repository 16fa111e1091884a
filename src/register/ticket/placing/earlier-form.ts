import { html, raw } from '../../../shared/page/html';
import type { LocalPlacement, Order, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { sendChange } from '../../../shell/request/send-change';
import { earlierReply } from '../../../shell/request/unanswered';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { printPlacedKitchenLines } from '../../kitchen/placed-kitchen-print';
import { addTicketTo } from '../ticket-in-hand';
import { orderRequest } from './placement-identity';

/** What a ticket had become before it was changed. */
export interface PlacedForm {
  order: Order;
  form: OrderPayload;
}

/** Where a ticket was sent in another form before, and that one arrived: its order. Any other failure stands. */
export async function placedForm(url: string, placement: LocalPlacement, failure: unknown): Promise<PlacedForm> {
  const reply = earlierReply<ReplyTo<'POST /api/orders'>>(failure);
  if (!reply) throw failure;
  const { earlier = [], key } = placement;
  const isOneOf = earlier.length > 1;
  for (const text of isOneOf ? earlier : []) {
    // The name is taken: this only tells whether it was for this form.
    const again = await sendChange<ReplyTo<'POST /api/orders'>>(url, orderRequest({ ...placement, key: text })).catch(
      other => {
        if (!earlierReply(other)) throw other;
      },
    );
    if (again) return { order: again.data, form: JSON.parse(text) };
  }
  return { order: reply.data, form: JSON.parse(earlier[0] ?? key) };
}

/** What the ticket says by now, and its order doesn't: the cashier hears of it once everything else is done. */
let missing: { order: Order; changes: string[] } | null = null;

/** From now on the ticket adds to that order what is new. True when something is. */
export function continueOn({ order, form }: PlacedForm, payload: OrderPayload): boolean {
  const textOf = ({ quantity: _quantity, ...line }: OrderPayloadLine) => JSON.stringify(line);
  const placed = new Map<string, number>();
  for (const line of form.lines) placed.set(textOf(line), (placed.get(textOf(line)) ?? 0) + Number(line.quantity));
  const added = state.cart.flatMap((line, index) => {
    const text = textOf(payload.lines[index]!);
    const known = Math.min(placed.get(text) ?? 0, Number(line.quantity));
    placed.set(text, (placed.get(text) ?? 0) - known);
    return Number(line.quantity) > known ? [{ ...line, quantity: Number(line.quantity) - known }] : [];
  });
  const isLess = [...placed.values()].some(left => left > 0);
  const changes = [...(isLess ? [tr('Items taken off')] : []), ...headerChanges(form, payload, added.length > 0)];
  missing = changes.length ? { order, changes } : null;
  delete state.cartMeta.localPlacement;
  if (!added.length) return false;
  void printPlacedKitchenLines(order, null);
  state.cart.splice(0, state.cart.length, ...added);
  addTicketTo(order);
  return true;
}

const HEADER: [name: string, fields: (keyof OrderPayload)[]][] = [
  ['Discount', ['manual_discount_percent', 'promotion_disabled']],
  ['Member', ['member_id']],
  ['Sales type', ['channel', 'sales_type_id']],
  ['Table', ['table_id']],
  ['Persons', ['guest_count']],
  ['Delivery', ['delivery']],
  ['Memo', ['notes']],
];

/** New lines bring the memo along. */
function headerChanges(form: OrderPayload, now: OrderPayload, hasMore: boolean): string[] {
  const isChanged = (field: keyof OrderPayload) => JSON.stringify(form[field]) !== JSON.stringify(now[field]);
  return HEADER.filter(([name, fields]) => fields.some(isChanged) && !(hasMore && name === 'Memo')).map(([name]) =>
    tr(name),
  );
}

/** Names what is still to be changed on the order itself. */
export function tellMissingChanges(): void {
  if (!missing) return;
  const { order, changes } = missing;
  missing = null;
  modal({
    title: tr('The order lacks your last changes'),
    subtitle: order.order_number,
    body: html`<p class="note warn" role="alert">${tr('It had arrived before you changed the ticket. Change this on the bill:')}</p>
      <ul class="missing-changes">${raw(changes.map(change => html`<li>${change}</li>`))}</ul>`,
    footer: html`<button type="button" class="button primary" id="close-missing-changes">${tr('Close')}</button>`,
  });
  $('#close-missing-changes')!.addEventListener('click', () => closeModal());
}
