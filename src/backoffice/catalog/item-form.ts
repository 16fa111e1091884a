/*
 * Builds the markup of an item's drawer and of its footer from the record and its relations;
 * nothing is bound to events here. Rights are applied while drawing: a part that somebody may not
 * use is left out, hidden or replaced by a note, depending on whether its data must stay in the
 * form. Several parts come from global scripts that are taken to be present, so those have to be
 * loaded before any of this runs.
 */
import { Trash2 } from 'lucide';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { decimalField, switchField, textArea, textField } from '../../shared/screen/fields';
import { isMeasure } from '../../shared/stock/goods-cost';
import { currentTimeZone } from '../../shell/current-outlet';
import { can } from '../../shell/permissions';
import { language, tr } from '../../shell/texts/language';
import { idr } from '../../shell/texts/money-text';
import { storeDateTimeInput } from '../../shell/texts/store-time';
import { itemFeeNotes, itemFeeRow } from './catalog-fee-section';
import type { Item } from './catalog-records';
import type { ItemRelations } from './item-relations';
import { automaticSaleSection } from './item-sale-windows';
import { salesUnit, specialBar } from './item-special';
import { itemText } from './item-text';
import { minimumStepper, priceSheet, variantChoices } from './item-variant-sections';

/**
 * The picture area's markup, its mounting and the check before a save all take their limit from
 * here.
 */
export const MOST_PICTURES = 9;

/** All that an item is made of, as it stands in the drawer. What is pressed there, the drawer's own script makes work. */
export function itemFormMarkup(record: Partial<Item>, relations: ItemRelations): Markup {
  // The assertion holds because openItemEditor waits for ensureItemEditorModules before it draws;
  // another caller has to do the same.
  const pictures = globalThis.NalvoItemPictures!;
  const shown = language();
  // The second tab's panel is drawn empty and hidden, in step with aria-selected on the tabs, so a
  // switch has to change both. Fields inside the closed details element still belong to the form,
  // and their values are there even if nobody opens it.
  return html`
    ${raw(head(record))}
    ${raw(specialBar(record))}
    ${raw(salesUnit(record))}
    ${raw(priceSheet(record, relations, pictures.costMarkup(record, shown)))}
    <div class="field-pair">
      ${raw(barcodeField(record))}
      ${raw(textArea({ name: 'description', label: tr('Description'), value: record.description }))}
    </div>
    <div class="tabs" role="tablist">
      <button type="button" role="tab" class="active" aria-selected="true">${itemText('Info')}</button>
      <button type="button" role="tab" aria-selected="false">${itemText('Multi-Menus')}</button>
    </div>
    <section role="tabpanel" class="form-rows">
      ${raw(variantChoices(relations))}
      ${raw(globalThis.NalvoItemLabels!.markup(record))}
      ${raw(toppingRow(relations))}
      ${raw(itemFeeRow(relations))}
      ${raw(automaticSaleSection(relations.windows, relations.tables))}
      ${raw(minimumOrder(record))}
      ${raw(detailsAndPictures(record))}
    </section>
    <section role="tabpanel" class="item-menus" hidden></section>
    <details class="form-more item-advanced"><summary>${itemText('Advanced settings')}</summary><div class="form beside">
      ${raw(itemFeeNotes(relations))}
      ${raw(stockFields(record))}
      ${raw(pictures.taxMarkup(record, shown))}
      ${raw(saleDates(record))}
      ${raw(recipe(relations))}
    </div></details>
    ${raw(pictures.saleMarkup(record))}`;
}

/** Ways to delete the item, and to take it off sale, which stand beside the button that saves. */
export function itemFooter({ id }: Partial<Item>): Markup {
  // The button is drawn without text. Both wordings wait in its data attributes, such as "Cashier
  // · On" and "Cashier · Off", and data-switches names the field that decides between them.
  const onOff = (name: string, title: string) => {
    const state = (on: string) => `${itemText(title)} · ${itemText(on)}`;
    return html`<button type="button" class="button on-off" data-switches="${name}" data-on="${state('On')}" data-off="${state('Off')}"></button>`;
  };
  // It is placed below only for an item with an id and for people who may delete: a new item has
  // nothing on the server to remove.
  const bin = html`<button type="button" class="button icon-only danger" data-delete-item aria-label="${itemText('Delete item')}">${raw(icon(Trash2))}</button>`;
  return html`<div class="foot-start">
    ${raw(!!id && can('items', 'delete') && bin)}
    ${raw(onOff('_cashier_enabled', 'Cashier'))}
    ${raw(onOff('_qr_enabled', 'Online'))}
  </div>`;
}

/** The item's picture, names, code and category. */
function head(record: Partial<Item>): Markup {
  const pictures = globalThis.NalvoItemPictures!;
  // The box for the category is drawn empty, while the value sits in a hidden input. The form
  // therefore holds the category before anything has filled the box.
  return html`<section class="item-head">
    <button type="button" class="picture" aria-label="${itemText('Item pictures')}">+</button>
    ${raw(pictures.namesMarkup(record, language()))}
    ${raw(pictures.skuMarkup(record))}
    <div class="item-category"></div>
    <input type="hidden" name="category_id" value="${record.category_id}">
  </section>`;
}

/** The toppings that an item is offered with. They are shown as chips, which the drawer draws from the list's ticks. */
function toppingRow({ toppings, toppingLinks }: ItemRelations): Markup {
  const title = itemText('Topping');
  const list = globalThis.NalvoToppingPicker!.markup({
    toppings,
    bound: toppingLinks,
    language: language(),
    formatPrice: idr,
  });
  // Without the right to toppings the list of them is empty, but the item's links have been read
  // all the same. The row is then hidden and not left out, so that the picker's markup, which was
  // given those links, remains in the form.
  return html`<section class="form-row"${!can('toppings') && ' hidden'}><h3>${title}</h3>
    <dl class="chip-groups" data-topping-chips></dl>
    <button type="button" class="button add" data-add-topping aria-label="${itemText('Add')} ${title}">+ ${itemText('Add')}</button>
    <div hidden>${raw(list)}</div>
  </section>`;
}

function recipe({ ingredients, recipe, units }: ItemRelations): Markup {
  // Null stands for a missing right. An outlet that merely has no ingredients yet gives an empty
  // array, which is truthy, and so still gets the picker.
  return ingredients
    ? globalThis.NalvoIngredientPicker!.markup({ ingredients, recipe, units, language: language() })
    : html`<p class="note">${tr('Ingredient recipes are unavailable for this account. Existing recipes are retained.')}</p>`;
}

function detailsAndPictures({ details }: Partial<Item>): Markup {
  const title = itemText('Item Details');
  // The heading is not tied to the textarea, so the same title is given once more as the field's
  // accessible name.
  return html`<section class="form-row"><h3>${title}</h3><div class="details-pictures">
    <label class="field"><textarea name="details" rows="4" maxlength="10000" aria-label="${title}">${details}</textarea></label>
    ${raw(globalThis.NalvoItemPictures!.markup(language(), { maxImages: MOST_PICTURES, inRow: true }))}
  </div></section>`;
}

function minimumOrder({ min_order }: Partial<Item>): Markup {
  // The field is required; a new item does not open with it blank, because readSources starts its
  // record with a minimum of 1.
  return html`<section class="form-row item-minimum-order">
    <h3>${tr('Minimum order')}</h3>
    ${raw(
      minimumStepper(min_order, html`name="min_order" required`, {
        less: tr('Decrease minimum order'),
        value: tr('Minimum order'),
        more: tr('Increase minimum order'),
      }),
    )}
  </section>`;
}

function stockFields(record: Partial<Item>): Markup {
  // The result of unitRules is spread into the unit's field and either locks it or links it to the
  // datalist. The five units there are suggestions only: an input with a datalist still accepts
  // other text.
  return html`${raw(switchField({ name: 'stock_tracking_enabled', label: tr('Track direct item stock'), on: !!record.stock_tracking_enabled }))}
    ${raw(switchField({ name: 'option_selection_required', label: tr('Require an option for every sale'), on: !!record.option_selection_required }))}
    ${raw(textField({ name: 'stock_unit', label: tr('Direct stock unit'), value: record.stock_unit, ...unitRules(record) }))}
    <datalist id="stock-units">${raw(['pcs', 'g', 'kg', 'ml', 'l'].map(unit => html`<option value="${unit}"></option>`))}</datalist>
    ${raw(decimalField({ name: 'low_stock_threshold', label: tr('Direct low-stock threshold'), value: record.low_stock_threshold, min: 0 }))}`;
}

/** What has been weighed would be another amount in another unit. What is counted by the piece only gets another word. */
function unitRules({ stock_quantity, stock_unit, is_weighing_item }: Partial<Item>): { hint?: string; more: Markup } {
  // Two things must hold for the lock: there is stock, and it is measured. A weighed item with 2.5
  // in stock is locked, and so is one at -2, as only zero is falsy among real numbers. A missing
  // quantity becomes NaN, so a new item's unit stays free. The field is readonly and not disabled
  // because a disabled one would drop out of the form's data.
  return Number(stock_quantity) && (is_weighing_item || isMeasure(stock_unit ?? ''))
    ? { hint: tr('Can be changed once the stock is zero.'), more: html`readonly` }
    : { more: html`list="stock-units"` };
}

/** One sale period; weekly and daily hours apply on top. */
function saleDates(record: Partial<Item>): Markup {
  // Callers pass English texts, which are translated in here. A datetime-local input carries no
  // time zone, so the value is first turned into the outlet's time, and the zone is named below
  // the two fields. A step of 60 seconds keeps the input to whole minutes.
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
  // Without autocomplete="off" the browser could offer codes typed for other items, and picking
  // one would give two items the same barcode.
  return textField({
    name: 'barcode',
    label: tr('Item barcode'),
    value: barcode,
    hint: tr('Scan this barcode at the POS. If the item has options (e.g. size), the cashier chooses one.'),
    more: html`autocomplete="off" spellcheck="false"`,
  });
}
