/*
 * Turns the records that are left after filtering into table markup, with columns that depend on
 * whether they are variants or toppings. Permissions decide which controls a row gets: an edit
 * button, a delete button and a grip for reordering. Behaviour is attached elsewhere, so the data
 * attributes written here are the contract with the row handler and the ordering code.
 */
import { GripVertical } from 'lucide';
import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { type Column, tableMarkup } from '../../../shared/screen/data-table';
import type { Modifier, ModifierOptions } from './modifier-records';
import { variantPriceText } from './variant-price-text';

type Drawn = ModifierOptions & Required<Pick<ModifierOptions, 'tr' | 'idr'>>;

/** The given variants or toppings as a table. */
export function table(records: readonly Modifier[], options: ModifierOptions): Markup {
  // Defaults come first and the options are spread over them: a `tr` or `idr` that is present but
  // undefined would replace its default.
  const drawn: Drawn = { tr: String, idr: String, ...options };
  const { type, tr, canUpdate, canDelete } = drawn;
  const isVariants = type === 'variants';
  const isNarrowed = !!(drawn.query || drawn.selected);
  // What items share has a place on each of them.
  const isOrdered = !!canUpdate && !(isVariants && records.some(record => record.shared_variant_id));
  // One shared variant among the records takes the grips from the whole table, not just from its
  // own row.
  return tableMarkup(records, {
    tr,
    className: `modifiers${canUpdate ? ' opening' : ''}`,
    id: ({ id }) => id,
    columns: isVariants ? variantColumns(drawn) : toppingColumns(drawn),
    // `openRow` looks for `data-modifier-id`. `data-modifier-item` is the `modifierItem` by which
    // the catalog keeps variants in the order of their own item.
    row: ({ id, item_id }) =>
      html`data-modifier-id="${id}" data-modifier-item="${item_id}"${raw(isOrdered && html` data-item-order-id="${id}"`)}`,
    actions: record =>
      html`${raw(isOrdered && handle(record, drawn))}${raw(canDelete && html`<button type="button" class="danger" data-delete-resource="${type}" data-id="${record.id}"${drawn.disabled && ' disabled'}>${tr('Delete')}</button>`)}`,
    empty: html`<div class="empty"><strong>${tr(isVariants ? 'No matching variants' : 'No toppings')}</strong><p>${tr(isNarrowed ? 'Try another category or search.' : 'Add the first one to get started.')}</p></div>`,
  });
}

function variantColumns(options: Drawn): Column<Modifier>[] {
  const { tr } = options;
  // Both price columns differ in the title and in the field that is handed on as the tier.
  const price = (title: string, tier: 'general_price' | 'member_price') => ({
    title: tr(title),
    cell: (variant: Modifier) => html`${variantPriceText(variant, tier, options)}`,
    figure: true,
  });
  return [
    { title: tr('Variant name'), cell: variant => nameCell(variant, variantNames(variant, options), options) },
    {
      title: tr('Variant group'),
      // The group's name is text of the merchant and is marked against translation; the word for
      // no group is translated.
      cell: ({ group_name }) => (group_name ? merchantText(group_name) : html`${tr('Ungrouped')}`),
    },
    price('General price', 'general_price'),
    price('Member price', 'member_price'),
  ];
}

function variantNames({ name, item_name, shared_items = [], is_for_sale }: Modifier, { tr }: Drawn): Markup {
  // An empty list joins to an empty string, which lets `item_name` step in: items "Tea" and
  // "Latte" give "Tea, Latte", and no items give the variant's own item.
  const items = shared_items.map(item => item.name).join(', ') || item_name;
  return html`<span><strong data-no-translate>${name}</strong>${raw(!!items && html`<small class="item-names" title="${items}" data-no-translate>${items}</small>`)}${raw(isOff(is_for_sale) && html`<small class="off-sale">${tr('Off sale')}</small>`)}</span>`;
}

function toppingColumns(options: Drawn): Column<Modifier>[] {
  const { tr, idr, categories = [] } = options;
  // Keyed by number, and looked up by number below, so that an id matches whether it comes as 5 or
  // "5". A category that is not in the list reads as uncategorised.
  const names = new Map(categories.map(({ id, name }) => [Number(id), name]));
  return [
    { title: tr('Topping name'), cell: topping => nameCell(topping, toppingName(topping), options) },
    {
      title: tr('Topping category'),
      cell({ category_id }) {
        const name = names.get(Number(category_id));
        return name ? merchantText(name) : html`${tr('Uncategorised')}`;
      },
    },
    { title: tr('Price'), cell: ({ price }) => html`${idr(price)}`, figure: true },
  ];
}

function toppingName({ name, image_url }: Modifier): Markup {
  const picture = image_url && html`<img src="${image_url}" alt="" loading="lazy">`;
  // Spreading splits by code point, so a character outside the basic plane is not cut in half.
  // "Oat milk" gives "OA", shown when there is no picture.
  const initials = [...name].slice(0, 2).join('').toUpperCase();
  return html`<span class="thumb" data-no-translate>${raw(picture || html`${initials}`)}</span><strong data-no-translate>${name}</strong>`;
}

/** Opens the editor of whoever may use it. */
function nameCell({ id, name }: Modifier, content: Markup, { type, tr, canUpdate, disabled }: Drawn): Markup {
  // `openRow` presses this button through `data-edit-resource`. While it is disabled, such a press
  // does nothing, so rows do not open during the saving of an order.
  return canUpdate
    ? html`<button type="button" class="person" data-edit-resource="${type}" data-id="${id}" aria-label="${tr('Edit')}: ${name}"${disabled && ' disabled'}>${raw(content)}</button>`
    : html`<div class="person">${raw(content)}</div>`;
}

function merchantText(text: string): Markup {
  return html`<span data-no-translate>${text}</span>`;
}

/**
 * The label names the record, so that grips can be told apart by a screen reader.
 */
function handle({ id, name }: Modifier, { type, tr }: Drawn): Markup {
  const [label, hint] =
    type === 'variants'
      ? ['Reorder variant', 'Drag variants within the same item, or use Arrow Up / Arrow Down.']
      : ['Reorder topping', 'Drag to reorder, or use Arrow Up / Arrow Down.'];
  return html`<button type="button" class="modifier-grip" data-item-drag="${id}" aria-label="${tr(label)}: ${name}" title="${tr(hint)}">${raw(icon(GripVertical))}</button>`;
}
