/*
 * Builds the table rows in which a menu's products are ticked and priced. A row takes two steps:
 * libraryRow() gives the markup with empty fields, and refreshRow() fills in ticks, prices and
 * placeholders from the assignments whenever it is called. Boxes and fields carry only the place
 * of their choice in productChoices(), so that list must come in the same order each time.
 * readPrice() and fieldKey() serve the typing side, which keeps a text that is no price under its
 * field's key instead of in the assignments.
 */
import { optionCaption } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { menuPrices } from '../../../shared/prices/multi-menu-prices';
import type { MultiMenu, SalesType } from '../../../shared/records';
import { moneyText, readNumber } from '../../../shared/screen/fields';
import { initials } from '../../../shared/texts/initials';
import type { Assignments, Tier } from './assignments';
import { type MenuProduct, type PriceChoice, productChoices } from './menu-products';

export const HIGHEST_PRICE = 1_000_000_000_000;

/** What stands in the table: values live in the assignments, and rows are drawn from them. */
export interface LibraryRows {
  model: Assignments;
  text: (english: string) => string;
  /** The percentages that apply where a price is left blank. */
  menu: Pick<MultiMenu, 'general_adjustment_percent' | 'member_adjustment_percent'>;
  categoryName: (product: MenuProduct) => string | undefined;
  /** Typed texts that are no prices, by their field. */
  faults: Map<string, string>;
}

const TIERS: readonly [Tier, string][] = [
  ['general', 'General price'],
  ['member', 'Member price'],
];

export function libraryRow(product: MenuProduct, rows: LibraryRows): Markup {
  const { text, categoryName } = rows;
  const { name, sku, id, image_url } = product;
  const choices = productChoices(product);
  const picture = image_url ? html`<img src="${image_url}" alt="" loading="lazy">` : html`${initials(name, '')}`;
  return html`<tr data-row="${product.kind}:${id}">
    <td class="pick"><label><input type="checkbox" class="tick-box" data-include aria-label="${text('Select items')} · ${name}"></label></td>
    <td data-no-translate><span class="person"><span class="thumb" aria-hidden="true">${raw(picture)}</span><span><strong>${name}</strong><small>${sku || `#${id}`}</small></span></span></td>
    <td data-title="${text('Category')}" data-no-translate>${categoryName(product) ?? '—'}</td>
    ${raw(TIERS.map(tier => priceCell(product, choices, tier, text)))}
  </tr>`;
}

function priceCell(
  product: MenuProduct,
  choices: PriceChoice[],
  [tier, label]: [Tier, string] | readonly [Tier, string],
  text: LibraryRows['text'],
): Markup {
  const lines = choices.map((choice, place) => {
    const name = captionOf(choice);
    // Reads for example "Member price · Latte · Large"; a choice without a name drops the last
    // part.
    const about = [text(label), product.name, name].filter(Boolean).join(' · ');
    // Only the general column has these boxes, since a size is sold or not for both tiers at once.
    // A base price has none, as it goes with the product's own box.
    const caption =
      tier === 'general' && choice.kind !== 'base'
        ? html`<label><input type="checkbox" class="tick-box" data-choice="${place}" aria-label="${text('Select items')} · ${product.name} · ${choice.name}"><span>${name}</span></label>`
        : html`<span>${name}</span>`;
    return html`<div class="menu-price">${raw((choice.kind !== 'base' || !!name) && caption)}<span class="field money"><span class="unit">Rp</span><input type="text" inputmode="decimal" autocomplete="off" data-number="money" data-price="${place}" data-tier="${tier}" aria-label="${about}"></span></div>`;
  });
  return html`<td data-title="${text(tier === 'general' ? 'Price' : 'Member Price')}" data-no-translate>${raw(lines)}</td>`;
}

const captionOf = (choice: PriceChoice) => (choice.kind === 'option' ? optionCaption(choice) : choice.name);

/** Puts a row's ticks and prices as the assignments have them. */
export function refreshRow(row: Element, product: MenuProduct, rows: LibraryRows): void {
  const { model, faults } = rows;
  const choices = productChoices(product);
  const share = includedShare(product, model);
  const include = row.querySelector<HTMLInputElement>('[data-include]')!;
  include.checked = share === 'all';
  // The box's third state, for a product with some of its sizes sold.
  include.indeterminate = share === 'some';
  row.classList.toggle('ticked', share !== 'none');
  for (const box of row.querySelectorAll<HTMLInputElement>('[data-choice]'))
    box.checked = model.choiceIncluded(product, choices[Number(box.dataset['choice'])]!);
  for (const field of row.querySelectorAll<HTMLInputElement>('[data-price]')) {
    const choice = choices[Number(field.dataset['price'])]!;
    const tier = field.dataset['tier'] as Tier;
    // A price can be typed only for what is sold, because storing one would put the choice on the
    // menu.
    field.disabled = !model.choiceIncluded(product, choice);
    // A text that is no price goes before the model's price, or a redraw would replace what was
    // typed with the last price that was accepted.
    field.value = faults.get(fieldKey(product, choice, tier)) ?? moneyText(model.price(product, choice, tier));
    field.placeholder = moneyText(blankPrice(product, choice, tier, rows));
  }
}

/**
 * The kinds are part of the key because ids of different kinds may be equal, and the tier because
 * a choice has a field for each.
 */
export function fieldKey({ kind, id }: MenuProduct, choice: PriceChoice, tier: Tier): string {
  return [kind, id, choice.kind, choice.id, tier].join(':');
}

export function includedShare(product: MenuProduct, model: Assignments): 'all' | 'some' | 'none' {
  if (!model.included(product)) return 'none';
  if (model.getEntry(product)?.all_choices !== false) return 'all';
  // A limited list may hold every size again: with S, M and L, a list of S and L gives "some", and
  // ticking M gives "all", although all_choices stays false. An emptied list isn't looked for,
  // since selectChoice() takes the product off with its last size.
  return productChoices(product).every(choice => model.choiceIncluded(product, choice)) ? 'all' : 'some';
}

/** What is charged when no price is typed. */
function blankPrice({ kind, id }: MenuProduct, choice: PriceChoice, tier: Tier, { menu }: LibraryRows): number {
  // menuPrices() takes a sales type, so one is made up with the menu's percentages and none of its
  // item prices. The answer is then what applies while the field is blank.
  const adjusted = { multi_menu: { ...menu, parent_sales_type_id: 0 } } as SalesType;
  return Number(menuPrices(choice, adjusted, kind, id)[tier]);
}

/** A typed price: null for none, undefined for what can't be one. */
export function readPrice(typed: string): number | null | undefined {
  const price = readNumber(typed);
  // Null is a blank field and clears the price, whereas 0 is a price like any other.
  if (price === null) return null;
  // Both ends are allowed, with two decimals at most: 12.5 survives toFixed(2), while 12.345 comes
  // back rounded to another number and is refused. NaN fails the first comparison and gives
  // undefined too.
  return price >= 0 && price <= HIGHEST_PRICE && Number(price.toFixed(2)) === price ? price : undefined;
}
