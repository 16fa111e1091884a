import { html, type Markup, raw } from '../../shared/html';
import { itemInitials } from '../../shared/item-names';
import { language, tr } from '../../shell/language';
import { idr, number } from '../../shell/money-text';
import { ticket } from '../../subsystems';
import type { CatalogIndex, GridData } from './catalog-index';
import type { Product } from './product-order';
import { comboSaleAvailability, itemSaleAvailability } from './sale-availability';
import type { TicketAccess } from './ticket-access';

/** What all cards of one repaint share. */
export interface CardContext {
  data: GridData;
  index: CatalogIndex;
  access: TicketAccess;
  at: number;
  benefit: ReturnType<typeof ticket.memberCardBenefit>;
}

export function productCard(product: Product, context: CardContext): Markup {
  const { kind, row } = product;
  const { primary, secondary } = productNames(row);
  const { available, status, label } = availabilityOf(product, context);
  const category = context.index.categories.get(Number(row.category_id))?.name;
  const mark = kind === 'combo' ? html`data-add-combo="${row.id}"` : html`data-add-item="${row.id}"`;
  const classes = `product-card${available ? '' : ' sold-out'}${row.image_url ? '' : ' has-no-photo'}`;
  return html`<button type="button" class="${classes}" data-no-translate ${raw(mark)} title="${label || primary}" ${!available && 'disabled'}>
    ${raw(visual(product, primary))}
    <small class="product-category">${category ?? tr('Uncategorised')}</small>
    <strong class="product-name">${primary}</strong>
    ${raw(!!secondary && html`<small class="product-second-name">${secondary}</small>`)}
    ${raw(notes(product).map(note => html`<small class="product-note">${note}</small>`))}
    ${raw(!!label && html`<small class="product-status ${status}">${label}</small>`)}
    <span class="product-price">${raw(priceOf(product, context))}<b class="product-add">+</b></span>
  </button>`;
}

/** Which of its names a product shows in the cashier's language. */
export function productNames(row: Product['row']): { primary: string; secondary: string } {
  const names = globalThis.NalvoPosMenuLanguage?.labels(row, language());
  if (names) return names;
  const { name, bilingual_name } = row as { name: string; bilingual_name?: string };
  return { primary: name, secondary: bilingual_name && bilingual_name !== name ? bilingual_name : '' };
}

function availabilityOf({ kind, row }: Product, { data, index, access, at }: CardContext) {
  return kind === 'combo'
    ? comboSaleAvailability(data, row, index, access)
    : itemSaleAvailability(row, at, index, {}, access);
}

function visual({ kind, row }: Product, name: string): Markup {
  const badge = kind === 'combo' ? tr('Combo') : row.is_recommended ? `★ ${tr('Recommended')}` : '';
  const picture = row.image_url
    ? html`<img class="product-image" src="${row.image_url}" alt="${name}" loading="lazy" decoding="async">`
    : html`<span class="product-initials" aria-hidden="true">${itemInitials(name)}</span>`;
  return html`<span class="product-visual">
    ${raw(picture)}
    ${raw(!!badge && html`<span class="badge ${kind === 'combo' ? 'accent' : 'warn'} product-recommended">${badge}</span>`)}
  </span>`;
}

/** What the cashier should know about the quantity. */
function notes({ kind, row }: Product): string[] {
  const minimum = Number(row.min_order) || 1;
  return [
    minimum > 1 ? `${tr('Minimum order')} ${number(minimum)}` : '',
    kind === 'item' ? ticket.saleUnitHint(row) : '',
  ].filter(Boolean);
}

function priceOf({ kind, row }: Product, { data, index, benefit }: CardContext): Markup {
  if (kind === 'combo') return html`<b>${idr(ticket.posComboPrice(row, undefined, [], benefit))}</b>`;
  const { active, from } = ticket.posItemPriceRange(data, row, index, benefit);
  return html`<b>${raw(from && html`<small>${tr('From')} </small>`)}${idr(active)}</b>`;
}
