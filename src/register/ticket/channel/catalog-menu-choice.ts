import { html, type Markup, raw } from '../../../shared/page/html';
import { isMenu, visibleSalesTypes } from '../../../shared/prices/multi-menu';
import type { CartMeta, Channel, PosData, SalesType } from '../../../shared/records';
import { givenOption } from '../../../shared/texts/given-names';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { can } from '../../../shell/permissions';
import { emptyCartMeta, state } from '../../../shell/state';
import { catalogTerms } from '../../../shell/texts/business-texts';
import { tr } from '../../../shell/texts/language';
import { refreshPosProductGrid } from '../../catalog/products/product-grid';
import { cashierUsesOrderCards } from '../../views/order-cards';
import { isGoneElsewhere } from '../drafts/ticket-draft';
import { syncCartMeta } from '../panel/ticket-header-fields';
import { paintCartPanel } from '../panel/ticket-panel';
import { cancelPendingCartPreview } from '../prices/cart-preview';
import { beginTicket, leaveTicket } from '../ticket-in-hand';
import { posCatalogMenuLocked } from './menu-lock';
import { endPriceWait, salesTypeRows, selectedSalesTypeName, selectPosSalesType } from './ticket-sales-type';

type SalesData = Pick<PosData, 'salesTypes'>;

/** What the ticket could be sold from instead. Without a menu of its own there is nothing to choose. */
function posCatalogMenuChoices(data: SalesData | null | undefined): SalesType[] {
  if (!data?.salesTypes || !can('orders', 'create')) return [];
  const choices = visibleSalesTypes(salesTypeRows(data), state.cartMeta.sales_type_id);
  return choices.some(isMenu) ? choices : [];
}

const CHANNELS: [Channel, title: string][] = [
  ['dine_in', 'Dine In'],
  ['pickup', 'Take Away'],
  ['delivery', 'Delivery'],
];

/** Above the products: the menu that they are sold from, or just what they are. */
export function cashierCatalogMenu(data: SalesData, soldOut = false): Markup {
  const choices = soldOut ? [] : posCatalogMenuChoices(data);
  if (!choices.length) return html`<strong class="catalog-title">${tr(catalogTerms().catalog)}</strong>`;
  const current = Number(state.cartMeta.sales_type_id);
  const isOffered = choices.some(({ id }) => Number(id) === current);
  const label = tr('Choose menu');
  const hint = state.editingOrderId ? tr('This order uses its original menu.') : label;
  const groups = CHANNELS.map(([channel, title]) => {
    const rows = choices.filter(choice => choice.channel === channel);
    return (
      rows.length > 0 && html`<optgroup label="${tr(title)}">${raw(rows.map(row => option(row, current)))}</optgroup>`
    );
  });
  return html`<label class="field catalog-menu">
    <select id="pos-catalog-menu" aria-label="${label}" title="${hint}" ${posCatalogMenuLocked() && 'disabled'}>
      ${raw(!isOffered && html`<option disabled selected value="">${current ? selectedSalesTypeName(data) : label}</option>`)}
      ${raw(groups)}
    </select>
  </label>`;
}

function option({ id, name }: SalesType, selected: number): Markup {
  return givenOption(id, name, Number(id) === selected);
}

/** Sells from another menu. What is on the ticket was priced by the old one, so it is kept for later. */
export async function changePosCatalogMenu(list: HTMLSelectElement): Promise<void> {
  const previous = state.cartMeta.sales_type_id;
  const chosen = Number(list.value);
  if (chosen === Number(previous)) return;
  const mayStart = () =>
    !posCatalogMenuLocked() && posCatalogMenuChoices(state.posData).some(({ id }) => Number(id) === chosen);
  if (
    !mayStart() ||
    (state.cart.length && !isGoneElsewhere() && !(await askToKeepTicket())) ||
    !mayStart() ||
    !startTicketOn(chosen)
  ) {
    list.value = String(previous ?? '');
    return;
  }
  cancelPendingCartPreview();
  state.activeTab['posCategory'] = 'all';
  const search = $<HTMLInputElement>('#pos-search');
  if (search) search.value = '';
  paintCartPanel();
  refreshPosProductGrid();
  if (state.posView === 'sale' && cashierUsesOrderCards(state.posData)) location.hash = 'pos/catalog';
}

/** However the question is closed, the list of menus waits for its answer. */
function askToKeepTicket(): Promise<boolean> {
  return new Promise(resolve => {
    let changes = false;
    modal({
      title: tr('Choose menu'),
      locked: true,
      body: html`<p>${tr('Save this ticket and start a new one with the selected menu?')}</p>`,
      footer: html`<button type="button" class="button" data-keep-menu>${tr('Cancel')}</button>
        <button type="button" class="button primary" data-change-menu>${tr('Save ticket')}</button>`,
      onClose: () => resolve(changes),
    });
    $('[data-keep-menu]')!.addEventListener('click', () => closeModal());
    $('[data-change-menu]')!.addEventListener('click', () => {
      changes = true;
      closeModal();
    });
  });
}

function startTicketOn(salesTypeId: number): boolean {
  const data = state.posData!;
  syncCartMeta();
  const { cart, cartMeta } = state;
  const staysInChannel = data.salesTypes.find(({ id }) => Number(id) === salesTypeId)?.channel === cartMeta.channel;
  if (!cart.length) beginTicket({ header: { ...cartMeta, ...(!staysInChannel && unserved()) } });
  else if (!leaveTicket({ header: sameGuests(staysInChannel) })) return false;
  const isSold = selectPosSalesType(data, salesTypeId);
  // It is for this ticket, and not for whoever comes after a look at the prices.
  endPriceWait();
  return isSold;
}

/** Guests at a table order from several menus; without one, nobody knows that these are still the same. */
function sameGuests(staysInChannel: boolean): Partial<CartMeta> {
  const { channel, table_id, guest_count, member_id } = state.cartMeta;
  return staysInChannel && table_id ? { channel, table_id, guest_count, member_id } : {};
}

/** What says how guests of another channel get their order. */
function unserved(): Partial<CartMeta> {
  const { reservation_id, pickup_code, delivery } = emptyCartMeta();
  return { reservation_id, pickup_code, delivery };
}
