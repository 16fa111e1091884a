/*
 * Draws the price and variant parts of an item's form as markup: a sheet with the item's own
 * prices, its options and the variant groups that set a price, and a section for the groups that
 * set none. Options and variant values share one line layout, filled in by a row function for each
 * kind. Their controls carry class names instead of field names, and ids and marks sit in data
 * attributes of the row, where the saving code looks for them.
 */
import { Menu, SlidersHorizontal } from 'lucide';
import { isOff } from '../../shared/flags';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { groupedItemVariants } from '../../shared/prices/variant-groups';
import { setsPrice } from '../../shared/prices/variant-pricing';
import { decimalField, moneyCell, textCell, textField } from '../../shared/screen/fields';
import { currentStore } from '../../shell/current-outlet';
import { tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { type Item, isLegacyDefault, type Option, type Variant } from './catalog-records';
import type { ItemRelations } from './item-relations';
import { itemText } from './item-text';

/** An option, or what a new one begins with. */
export type OptionDraft = Partial<Option> & { _key?: string };

/** One outlet keeps its default options: its accounts rest on them. */
const KEEPS_DEFAULT = { store: 25, company: 20 };

/**
 * Each word is completed to a field, such as general_price, and to a class, such as
 * catalog-option-general. The order is that of the cells in a line.
 */
const PRICES = ['general', 'member', 'cost'] as const;
/**
 * The column heads take these in the order written here, so it must match PRICES, or a head would
 * stand over the wrong cells.
 */
const TITLES = { general: 'General price', member: 'Member price', cost: 'Cost price' };

type Variants = Pick<ItemRelations, 'options' | 'variants'>;

/** The item's own price, or one for each of its sizes: a sheet with a line for each. */
export function priceSheet(record: Partial<Item>, { options, variants }: Variants, cost: Markup): Markup {
  const heads = ['Variant name', ...Object.values(TITLES)].map(title => html`<span>${itemText(title)}</span>`);
  // These two cells have real field names, unlike those in the rows below, and only sell_price
  // must be filled in.
  const own = (name: 'sell_price' | 'member_price', price: (typeof PRICES)[number]) =>
    moneyCell({ name, label: itemText(TITLES[price]), value: record[name], required: name === 'sell_price' });
  // One value that sets a price brings its whole group into the sheet, along with the values that
  // set none.
  const priced = groupedItemVariants(variants).filter(({ values }) => values.some(setsPrice));
  return html`<section class="sheet prices">
    <div class="sheet-head" aria-hidden="true">${raw(heads)}</div>
    <div class="sheet-row default-price"><strong>${itemText('Default price')}</strong>
      ${raw(own('sell_price', 'general'))}${raw(own('member_price', 'member'))}${raw(cost)}</div>
    <div class="catalog-option-list">${raw(options.map(catalogOptionRow))}</div>
    ${raw(priced.map(catalogVariantGroup))}
    <button type="button" class="button add" data-add-price aria-label="${itemText('Add price')}">+ ${itemText('Add')}</button>
  </section>`;
}

/** The choices that change no price. They are shown as chips, which the drawer draws from the rows. */
export function variantChoices({ variants }: Variants): Markup {
  // The exact opposite of the test in priceSheet. If only one of them changed, a group could be
  // drawn twice or not at all.
  const choices = groupedItemVariants(variants).filter(({ values }) => !values.some(setsPrice));
  const title = itemText('Variant');
  return html`<section class="form-row"><h3>${title}</h3>
    <button type="button" class="button icon-only plain" data-add-variant aria-label="${itemText('Add')} ${title}">+</button>
    <dl class="chip-groups" data-variant-chips></dl>
    <div class="catalog-variant-list" hidden>${raw(choices.map(catalogVariantGroup))}</div>
  </section>`;
}

interface PriceLine {
  /** Begins the class names of its controls. */
  kind: 'catalog-option' | 'catalog-variant';
  /**
   * An option or a variant can be passed as it is, since its own price fields bear these names.
   */
  prices: Partial<Record<`${(typeof PRICES)[number]}_price`, number | null>>;
  name: { value: string | undefined; more: Markup };
  /** An empty price would be sold for nothing. */
  needsPrice?: boolean;
  /** The attribute of the button that removes it; none: it stays. */
  remove: string | false;
  /** What is set less often. */
  more: Markup;
}

/** A line of the price sheet. */
function priceLine({ kind, prices, name, needsPrice = false, remove, more }: PriceLine): Markup {
  // Only the general price can be required; member and cost prices may stay empty in both kinds of
  // line.
  const cells = PRICES.map(price =>
    moneyCell({
      ...unnamed(`${kind}-${price}`, itemText(TITLES[price])),
      value: prices[`${price}_price`],
      required: needsPrice && price === 'general',
    }),
  );
  const settings = itemText('Advanced settings');
  return html`<button type="button" class="grip" aria-label="${itemText('Reorder price')}">${raw(icon(Menu))}</button>
    ${raw(textCell({ ...unnamed(`${kind}-name`, itemText('Variant name'), name.more), value: name.value }))}
    ${raw(cells)}
    ${raw(remove && html`<button type="button" class="catalog-row-remove" ${remove} aria-label="${itemText('Remove')}">×</button>`)}
    <details class="price-more"><summary aria-label="${settings}" title="${settings}">${raw(icon(SlidersHorizontal))}</summary>
      <div class="catalog-row-more">${raw(more)}</div>
    </details>`;
}

export function catalogOptionRow(option: OptionDraft, index = 0): Markup {
  // The stored name of a legacy default is shown as Default and the row is marked with
  // data-legacy-default. On saving, optionBody turns Default back into the stored name only if
  // that mark is there, so the two must stay together.
  const isDefault = isLegacyDefault(option.name);
  const store = currentStore();
  // Needs a stored option and both ids to match. Without a current outlet the first comparison
  // fails, so company_id is not read and the row can be removed.
  const stays =
    isDefault && !!option.id && store?.id === KEEPS_DEFAULT.store && store.company_id === KEEPS_DEFAULT.company;
  // Option 7 gets option-7, unless it brings a _key of its own. New rows drawn in one pass can
  // share a millisecond, so the index keeps their keys apart.
  const key = option._key ?? (option.id ? `option-${option.id}` : `option-new-${Date.now()}-${index}`);
  // optionBody finds these controls by class name. A tick box whose class was renamed here alone
  // would be sent as off, without an error.
  const more = html`${raw(tickLine('catalog-option-stock', tr("Track this option's stock"), !!option.stock_tracking_enabled))}
    ${raw(
      decimalField({
        ...unnamed('catalog-option-threshold', tr('Low-stock threshold')),
        value: option.low_stock_threshold ?? 0,
        min: 0,
      }),
    )}
    ${raw(textField({ ...unnamed('catalog-option-sku', tr('SKU')), value: option.sku, placeholder: tr('Optional') }))}
    <div class="labelled-field"><span>${tr('Minimum order')}</span>${raw(
      minimumStepper(option.min_order, html`class="catalog-option-minimum"`, {
        less: tr('Decrease option minimum order'),
        value: tr('Option minimum order'),
        more: tr('Increase option minimum order'),
      }),
    )}</div>
    ${raw(tickLine('catalog-option-sale', tr('For sale'), !isOff(option.is_for_sale)))}`;
  return html`<div class="sheet-row catalog-option-row" data-option-id="${option.id}" data-row-key="${key}"${isDefault && ' data-legacy-default'}>${raw(
    priceLine({
      kind: 'catalog-option',
      prices: option,
      name: { value: isDefault ? 'Default' : option.name, more: html`required` },
      needsPrice: true,
      remove: !stays && 'data-remove-option',
      more,
    }),
  )}</div>`;
}

/** A smallest quantity between − and +, which the form makes work. */
export function minimumStepper(
  minimum: number | undefined,
  control: Markup,
  labels: { less: string; value: string; more: string },
): Markup {
  // Whatever is stored, the field starts with a whole number of at least 1: 2.7 becomes 2, while
  // 0, -3, a missing value and text that is no number become 1.
  return html`<span class="stepper" data-minimum><button type="button" data-step="-1" aria-label="${labels.less}">−</button><input type="number" inputmode="numeric" min="1" step="1" value="${Math.max(1, Math.floor(Number(minimum ?? 1)) || 1)}" aria-label="${labels.value}" ${raw(control)}><button type="button" data-step="1" aria-label="${labels.more}">+</button></span>`;
}

/**
 * Every part may be missing: an empty draft draws a group without rows that takes a single choice
 * and is not required.
 */
export interface VariantGroupDraft {
  name?: string;
  selection_type?: 'single' | 'multiple';
  is_required?: boolean | 0 | 1;
  values?: readonly Partial<Variant>[];
}

/** Its name and rules are those of the library: the form keeps them, and sends them with each value. */
export function catalogVariantGroup({ name, selection_type, is_required, values = [] }: VariantGroupDraft): Markup {
  // Decided once for the whole group: as soon as one value sets a price, every value in it must
  // have a name.
  const isPriced = values.some(setsPrice);
  return html`<section class="catalog-variant-group">
    <input type="hidden" class="catalog-group-name" value="${name}">
    <input type="hidden" class="catalog-group-selection" value="${selection_type ?? 'single'}">
    <input type="checkbox" class="catalog-group-required" hidden${!!is_required && ' checked'}>
    <div class="catalog-variant-values">${raw(values.map(value => catalogVariantValueRow(value, isPriced)))}</div>
  </section>`;
}

/**
 * The code completes both the field, as in name_zh, and the class, as in catalog-variant-name-zh,
 * so a new language needs a matching field in Variant.
 */
const LANGUAGES = [
  ['id', 'Indonesian name'],
  ['zh', 'Mandarin name'],
  ['ko', 'Korean name'],
  ['ja', 'Japanese name'],
] as const;

function catalogVariantValueRow(variant: Partial<Variant>, isPriced: boolean): Markup {
  const shared = variant.shared_variant_id;
  // Locks the name and its translations for a shared value; its prices, SKU and sale tick can
  // still be changed.
  const readOnly = html`${!!shared && 'readonly'}`;
  // A missing adjustment counts as 0. The row keeps the amount in data-price-delta in any case,
  // but the note about it appears only when it is not 0 and the variant sets no price of its own.
  const delta = Number(variant.price_delta ?? 0);
  const more = html`${raw(textField({ ...unnamed('catalog-variant-sku', tr('SKU')), value: variant.sku, placeholder: tr('Optional') }))}
    ${raw(tickLine('catalog-variant-sale', tr('For sale'), !isOff(variant.is_for_sale)))}
    ${raw(
      delta !== 0 &&
        !setsPrice(variant) &&
        html`<p class="quiet">${tr('Existing price adjustment')}: ${idr(delta)}. ${tr('Enter a general price to replace it with a final price.')}</p>`,
    )}
    <details class="form-more">
      <summary>${tr('Names in other languages')}</summary>
      <div class="form">${raw(
        LANGUAGES.map(([code, label]) =>
          textField({
            ...unnamed(`catalog-variant-name-${code}`, tr(label), html`maxlength="120" ${raw(readOnly)}`),
            value: variant[`name_${code}`],
          }),
        ),
      )}</div>
    </details>
    ${raw(
      !!shared &&
        html`<p class="quiet">${tr('Shared variant: edit names and selection rules in Library > Variants. Prices apply only to this item.')}</p>`,
    )}`;
  // needsPrice is left out, so a value may have no general price, where an option must have one.
  // The remove button is there for every value, shared or not.
  return html`<div class="sheet-row catalog-variant-value-row" data-variant-id="${variant.id}" data-shared-variant-id="${shared}" data-price-delta="${delta}">${raw(
    priceLine({
      kind: 'catalog-variant',
      prices: variant,
      name: { value: variant.name, more: html`${isPriced && 'required'} ${raw(readOnly)}` },
      remove: 'data-remove-variant',
      more,
    }),
  )}</div>`;
}

/** A control without a name is no part of the item's own record. */
function unnamed(className: string, label: string, more?: Markup): { name: string; label: string; more: Markup } {
  // Callers spread this into a field's settings and add the value themselves. The class is what
  // tells the control apart within its row.
  return { name: '', label, more: html`class="${className}" ${raw(more)}` };
}

/**
 * The box gets no name either, so className is the only handle by which a row's tick can be read.
 */
function tickLine(className: string, label: string, on: boolean): Markup {
  return html`<label class="tick-line"><input type="checkbox" class="tick-box ${className}"${on && ' checked'}><span>${label}</span></label>`;
}
