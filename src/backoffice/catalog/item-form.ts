import { html, type Markup, raw } from '../../shared/page/html';
import { decimalField, moneyField, switchField, textArea, textField } from '../../shared/screen/fields';
import { currentTimeZone } from '../../shell/current-outlet';
import { language, tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { storeDateTimeInput } from '../../shell/texts/store-time';
import { catalogFeeSection } from './catalog-fee-section';
import type { Item } from './catalog-records';
import type { ItemRelations } from './item-relations';
import { automaticSaleSection } from './item-sale-windows';
import { itemSpecialFields } from './item-special';
import { minimumStepper, variantsSection } from './item-variant-sections';

export const MOST_PICTURES = 9;

/** All that an item is made of, before the drawer lays it out. */
export function itemFormMarkup(record: Partial<Item>, relations: ItemRelations): Markup {
  const pictures = globalThis.NalvoItemPictures!;
  const shown = language();
  return html`
    ${raw(pictures.markup(shown, { maxImages: MOST_PICTURES }))}
    ${raw(pictures.namesMarkup(record, shown))}
    <input type="hidden" name="category_id" value="${record.category_id}">
    ${raw(moneyField({ name: 'sell_price', label: tr('General price'), value: record.sell_price, required: true }))}
    ${raw(moneyField({ name: 'member_price', label: tr('Member price (optional)'), value: record.member_price }))}
    ${raw(pictures.costMarkup(record, shown))}
    ${raw(minimumOrder(record))}
    ${raw(stockFields(record))}
    ${raw(pictures.taxMarkup(record, shown))}
    ${raw(pictures.saleMarkup(record, shown))}
    ${raw(saleDates(record))}
    ${raw(itemSpecialFields(record))}
    ${raw(itemCatalogRelationshipFields(relations))}
    ${raw(globalThis.NalvoItemLabels!.markup(record))}
    ${raw(textArea({ name: 'description', label: tr('Description'), value: record.description }))}
    ${raw(pictures.skuMarkup(record, shown))}
    ${raw(barcodeField(record))}`;
}

/** The relations of an item, in the order in which they are saved. */
function itemCatalogRelationshipFields(relations: ItemRelations): Markup {
  const { ingredients, units, recipe, toppings, toppingLinks, fees, linkedFees, rules, salesTypes } = relations;
  const linkedIds = linkedFees.map(({ id }) => Number(id));
  return html`${raw(variantsSection(relations.options, relations.variants))}
    ${raw(catalogFeeSection(fees, linkedIds, { rules, salesTypes }))}
    ${raw(automaticSaleSection(relations.windows, relations))}
    ${raw(
      ingredients
        ? globalThis.NalvoIngredientPicker!.markup({ ingredients, recipe, units, language: language() })
        : html`<p class="note">${tr('Ingredient recipes are unavailable for this account. Existing recipes are retained.')}</p>`,
    )}
    ${raw(
      globalThis.NalvoToppingPicker!.markup({
        toppings,
        bound: toppingLinks,
        language: language(),
        formatPrice: idr,
      }),
    )}`;
}

function minimumOrder({ min_order }: Partial<Item>): Markup {
  return html`<section class="item-minimum-order">
    <h3>${tr('Minimum order')}</h3>
    ${raw(
      minimumStepper(min_order, html`name="min_order" required`, {
        less: tr('Decrease minimum order'),
        value: tr('Minimum order'),
        more: tr('Increase minimum order'),
      }),
    )}
    <small>${tr('Smallest quantity a customer or cashier can add for this item.')}</small>
  </section>`;
}

function stockFields(record: Partial<Item>): Markup {
  return html`${raw(switchField({ name: 'stock_tracking_enabled', label: tr('Track direct item stock'), on: !!record.stock_tracking_enabled }))}
    ${raw(switchField({ name: 'option_selection_required', label: tr('Require an option for every sale'), on: !!record.option_selection_required }))}
    ${raw(textField({ name: 'stock_unit', label: tr('Direct stock unit'), value: record.stock_unit }))}
    ${raw(decimalField({ name: 'low_stock_threshold', label: tr('Direct low-stock threshold'), value: record.low_stock_threshold, min: 0 }))}`;
}

/** One sale period; weekly and daily hours apply on top. */
function saleDates(record: Partial<Item>): Markup {
  const date = (name: 'sale_start_time' | 'sale_end_time', label: string, hint: string, help: string) =>
    html`<div class="explained-field">${raw(
      textField(
        { name, label: tr(label), hint: tr(hint), value: storeDateTimeInput(record[name]), more: html`step="60"` },
        'datetime-local',
      ),
    )}<button type="button" class="button plain" data-explain-field="${name}" aria-label="${tr(help)}">?</button></div>`;
  return html`${raw(
    date('sale_start_time', 'Start selling (optional)', 'Leave blank to allow sales now.', 'Explain start selling'),
  )}
    ${raw(date('sale_end_time', 'Stop selling (optional)', 'Leave blank for no end date.', 'Explain stop selling'))}
    <p class="quiet">${tr('Store time zone')}: ${currentTimeZone()}. ${tr('Leave both dates blank for no date limit. Other sale settings still apply.')}</p>`;
}

function barcodeField({ barcode }: Partial<Item>): Markup {
  return html`<section class="item-barcode">${raw(
    textField({
      name: 'barcode',
      label: tr('Item barcode'),
      value: barcode,
      hint: tr('Scan this barcode at the POS. If the item has options (e.g. size), the cashier chooses one.'),
      more: html`autocomplete="off" spellcheck="false"`,
    }),
  )}</section>`;
}
