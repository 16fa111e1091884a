/*
 * Describes the columns of the catalog tables for items, combos and fees: what each cell shows and
 * how its text is derived from the record. The tables themselves are drawn elsewhere. Item prices
 * and costs depend on the sizes handed in with the items, and availability is asked of the
 * register's own rules, so that list and register agree. Titles and texts are translated while the
 * columns or cells are built, which is why the columns come from functions and not from constants.
 */
import { type ChoicesByItem, generalPrice, memberPrice, pricedRows } from '../../../shared/catalog/dish-prices';
import { itemInitials } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Category, Combo, Fee, Item, Option, Variant } from '../../../shared/records';
import type { Column } from '../../../shared/screen/data-table';
import { can } from '../../../shell/permissions';
import { catalogTerms } from '../../../shell/texts/business-texts';
import { language, tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { registerCatalog } from '../../../subsystems';
import { discount, figures, named, nameIn, onOff, plain, words } from './cells';

/**
 * Costs that are worked out from something else. A source that is not a key here counts as typed
 * in by hand.
 */
const COST_SOURCES: Record<string, string> = {
  recipe: 'Recipe ingredients',
  direct_stock: 'Direct stock',
  hybrid: 'Recipe + direct stock',
};

export function itemColumns(categories: readonly Category[], choices: ChoicesByItem): Column<Item>[] {
  // Two empty maps may mean that the choices are not loaded, so availability is then given null
  // and not an empty set.
  const isKnown = choices.options.size + choices.variants.size > 0;
  return [
    words(catalogTerms().itemLabel, item => opening('items', item, itemInitials(item.name), named(item.name)), {
      className: 'name',
    }),
    words('Code', ({ sku, barcode }) => plain(sku || barcode), { className: 'code' }),
    words('Category', ({ category_id }) => plain(nameIn(categories, category_id)), { className: 'category' }),
    { title: tr('General price'), figure: true, className: 'price', cell: item => generalPrice(item, choices, idr) },
    { title: tr('Member price'), figure: true, className: 'member', cell: item => memberPrice(item, choices, idr) },
    { title: tr('COGS / unit'), figure: true, className: 'cost', cell: item => cost(item, pricedRows(item, choices)) },
    words('Availability', item => availability(item, isKnown ? choices : null), { className: 'sale' }),
  ];
}

function priceOrNone(price: number | null | undefined): string {
  // The loose comparison catches null and undefined alike, while a price of 0 is still shown as
  // money.
  return price == null ? '—' : idr(price);
}

/** What sizes are made of is theirs; a recipe of the dish itself goes for all of them. */
function cost({ cogs_per_unit, cogs_source }: Item, sizes: readonly (Option | Variant)[]): Markup {
  const source = COST_SOURCES[cogs_source ?? ''];
  // A derived cost, or an item without sizes, shows the item's own figure. From here on the item
  // has sizes and a cost typed by hand.
  if (source || !sizes.length) return named(idr(cogs_per_unit), tr(source ?? 'Manual cost'));
  // Sizes without a cost, or with 0, are left out, or the lowest would come out as 0.
  const typed = sizes.map(size => Number(size.cost_price)).filter(Boolean);
  if (!typed.length) return html`—`;
  // Costs of 8000, 12000 and 0 give "From" 8000; 8000 twice gives 8000 alone, since the set then
  // holds one value.
  const from = new Set(typed).size > 1 ? `${tr('From')} ` : '';
  return named(from + idr(Math.min(...typed)), tr('Manual cost'));
}

function availability(item: Item, choices: Parameters<typeof registerCatalog.itemSaleAvailability>[2]): Markup {
  const { itemSaleAvailability, anyTicket } = registerCatalog;
  // The register's ticket, which may wait in the same window, says nothing about the item; nor does its table.
  const sale_schedules = item.sale_schedules?.map(schedule => ({ ...schedule, table_group_id: null, table_ids: [] }));
  // The schedules are copies, so clearing their tables leaves the loaded item as it was. An item
  // without schedules is passed on unchanged.
  const anywhere = sale_schedules ? { ...item, sale_schedules } : item;
  // Judged at the moment the cell is drawn; a schedule that starts later shows after the next
  // drawing.
  const { status, label } = itemSaleAvailability(anywhere, Date.now(), choices, {}, anyTicket);
  const shown = label || tr('On sale');
  return status === 'sold_out' ? html`<strong class="sold-out">${shown}</strong>` : html`${shown}`;
}

/**
 * A combo without a category, or one whose path comes back empty, reads as uncategorised.
 */
export const comboColumns = (categories: readonly Category[]): Column<Combo>[] => [
  words('Combo', combo => opening('combos', combo, '◇', comboName(combo)), { className: 'name' }),
  words('Code', ({ sku }) => plain(sku)),
  words(
    'Category',
    ({ category_id }) =>
      html`${(category_id && registerCatalog.categoryPathLabel(categories, category_id)) || tr('Uncategorised')}`,
  ),
  figures('General price', combo => idr(combo.sell_price)),
  figures('Member price', ({ member_price }) => priceOrNone(member_price)),
  words('Sale', ({ is_for_sale }) => onOff(is_for_sale, 'On', 'Off')),
];

function comboName({ name, name_zh, is_non_discounted }: Combo): Markup {
  // The double negation turns an unset flag into plain false, so what reaches raw is either markup
  // or false.
  const note = !!is_non_discounted && html`<small>${tr('Non-discounted item')}</small>`;
  return html`${raw(named(name, name_zh))}${raw(note)}`;
}

/** Picture and name, which open the editor of whoever may use it. */
function opening(type: 'items' | 'combos', row: Item | Combo, initials: string, name: Markup): Markup {
  const picture = row.image_url && html`<img src="${row.image_url}" alt="" loading="lazy">`;
  const face = html`<span class="thumb">${raw(picture || html`${initials}`)}</span><span>${raw(name)}</span>`;
  // Combos are subject to the same right as items. The button carries type, id and store, so the
  // code that handles the press needs nothing else from the row. Without the right the same face
  // is drawn in a plain div, with nothing to press.
  return can('items', 'update')
    ? html`<button type="button" class="person" data-edit-resource="${type}" data-id="${row.id}" data-record-store="${row.store_id}" aria-label="${tr('Edit')}: ${row.name}">${raw(face)}</button>`
    : html`<div class="person">${raw(face)}</div>`;
}

/** `ofTypes`: charged only with the sales types that name it. */
type ListedFee = Fee & { ofTypes?: boolean };

export const feeColumns = (): Column<ListedFee>[] => [
  words('Tax / fee', ({ name, fee_type }) => named(name, tr(fee_type === 'tax' ? 'Tax setting' : 'Extra fee'))),
  words('Calculation', ({ calculation }) => html`${titleCase(calculation)}`),
  figures('Value', fee => discount(fee.calculation, fee.value)),
  words('Reporting', fee => html`${reporting(fee)}`),
  words('Status', fee => html`${feeStatus(fee)}`),
];

/**
 * Tax is the one kind split by is_global. A tip has its own wording, and other kinds show their
 * type in title case.
 */
function reporting({ fee_type, is_global }: Fee): string {
  if (fee_type === 'tax') return tr(is_global ? 'Global tax' : 'Item-specific tax');
  return fee_type === 'tip' ? tr('Counted as tip') : titleCase(fee_type);
}

/**
 * Whether a fee is tied to sales types matters only while it is enabled: a disabled one gets the
 * "off" text either way. Tax leaves before that, with a plain Enabled or Off.
 */
function feeStatus({ fee_type, enabled, ofTypes }: ListedFee): string {
  if (fee_type === 'tax') return tr(enabled ? 'Enabled' : 'Off');
  // The fee editor is an optional global; when it is not loaded, the translated texts below stand
  // in for its own.
  const texts = globalThis.NalvoFeeEditor?.copy(language());
  if (enabled && ofTypes) return texts?.channel ?? tr('Sales-type fee — only on its assigned channel');
  return enabled
    ? (texts?.on ?? tr('Global charge on — item charges are additional'))
    : (texts?.off ?? tr('Global charge off — selected item charges still apply'));
}
