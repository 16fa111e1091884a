import { html, type Markup, raw } from '../../../shared/page/html';
import type { CartMeta, DeliveryContact, PosData } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { requestCartPreview } from '../prices/cart-preview';
import { repriceCart } from '../prices/reprice-cart';

// The ticket's header as fields of its panel, from which it is read again before every change.

type ContactField = Exclude<keyof DeliveryContact, 'notes'>;

const CONTACT: Record<ContactField, { id: string; placeholder: string }> = {
  customer_name: { id: 'delivery-name', placeholder: 'Recipient name' },
  customer_phone: { id: 'delivery-phone', placeholder: 'Phone' },
  address: { id: 'delivery-address', placeholder: 'Delivery address' },
  province: { id: 'delivery-province', placeholder: 'Province' },
  city: { id: 'delivery-city', placeholder: 'City / regency' },
};

const CONTACT_FIELDS = Object.entries(CONTACT) as [ContactField, { id: string; placeholder: string }][];

/** Who gets the delivery, and where. */
export function deliveryFields(): Markup {
  const fields = CONTACT_FIELDS.map(([name, { id, placeholder }]) => {
    const label = tr(placeholder);
    const value = state.cartMeta.delivery[name];
    const input =
      name === 'address'
        ? html`<textarea id="${id}" rows="2" placeholder="${label}" aria-label="${label}">${value}</textarea>`
        : html`<input id="${id}" placeholder="${label}" aria-label="${label}" value="${value}"${raw(name === 'customer_phone' && html` inputmode="tel"`)}>`;
    return html`<span class="field">${raw(input)}</span>`;
  });
  return html`<div class="ticket-delivery" data-no-translate>${raw(fields)}</div>`;
}

export function hiddenHeaderFields({ tables, members }: PosData): Markup {
  const { guest_count, table_id, member_id } = state.cartMeta;
  return html`<div class="ticket-header-fields" hidden>
    <select id="cart-channel">
      <option value="dine_in">${tr('Dine in')}</option>
      <option value="pickup">${tr('Pickup')}</option>
      <option value="delivery">${tr('Delivery')}</option>
    </select>
    <select id="cart-table"><option value="">${tr('No table')}</option>${raw(cashierSelectedMetaOption(tables, table_id))}</select>
    <input id="cart-guests" type="number" value="${guest_count}">
    <select id="cart-member"><option value="">${tr('Walk-in')}</option>${raw(cashierSelectedMetaOption(members, member_id))}</select>
  </div>`;
}

/** Only the chosen row is offered: the lists can be long, and nobody opens them. One that isn't loaded stays chosen. */
function cashierSelectedMetaOption(rows: readonly { id: number; name: string }[], value: number | string): Markup {
  const name = rowById(rows, value)?.name ?? value;
  return value ? html`<option value="${value}" data-no-translate>${name}</option>` : html``;
}

/** What is typed on the ticket belongs to it at once; the next repaint would lose it. */
export function keepTypedHeader(): void {
  const onTicket = ({ target }: Event) => target instanceof Element && !!target.closest('#cart-panel');
  document.addEventListener('input', event => onTicket(event) && syncCartMeta());
  // To the service it is another ticket now.
  document.addEventListener('change', event => onTicket(event) && void requestCartPreview());
}

/** What stands in a field of a delivery's address; nothing for any other. */
export function typedContact({ id, value }: { id: string; value?: string }): Partial<DeliveryContact> | undefined {
  const field = CONTACT_FIELDS.find(([, contact]) => contact.id === id);
  return field && { [field[0]]: value };
}

/** Shows the ticket's header in its fields, also where somebody has typed something else since. */
export function fillHeaderFields(): void {
  const { channel, table_id, member_id, guest_count, delivery } = state.cartMeta;
  const values = CONTACT_FIELDS.map(([name, { id }]): [string, string] => [id, delivery[name]]);
  const header = { 'cart-channel': channel, 'cart-table': table_id, 'cart-member': member_id };
  for (const [id, value] of [...Object.entries(header), ['cart-guests', String(guest_count)], ...values]) {
    const field = $<HTMLInputElement>(`#${id}`);
    if (field && field.value !== value) field.value = value!;
  }
}

/** Takes the ticket's header over from its fields. Another member has other prices. */
export function syncCartMeta(): void {
  const channel = $<HTMLSelectElement>('#cart-channel');
  if (!channel) return;
  const entered = (id: string) => $<HTMLInputElement>(`#${id}`)?.value ?? '';
  const contact = Object.fromEntries(CONTACT_FIELDS.map(([name, { id }]) => [name, entered(id)]));
  const meta = state.cartMeta;
  const memberBefore = meta.member_id;
  Object.assign(meta, {
    channel: channel.value as CartMeta['channel'],
    table_id: entered('cart-table'),
    guest_count: Number(entered('cart-guests')) || 1,
    member_id: entered('cart-member'),
    delivery: { ...meta.delivery, ...contact },
  } satisfies Partial<CartMeta>);
  if (meta.member_id !== memberBefore) repriceCart();
}
