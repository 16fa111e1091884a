/*
 * Turns the stored rows of a combo into the markup of its edit form. comboFormMarkup takes one
 * ComboSources object and joins the sections in the order they appear: the primary fields built
 * here, then the builder, the fees, the details text and the picture editor. The builder and the
 * picture editor come from globals, so their scripts have to be loaded before this runs. Data
 * flows one way, from the sources into field values; events and saving are not handled here.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { Combo, ComboItem, SalesRules, SalesType } from '../../../shared/records';
import { moneyField, selectField, textArea } from '../../../shared/screen/fields';
import { language, tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { registerCatalog } from '../../../subsystems';
import { comboFeeSection } from '../catalog-fee-section';
import type { Category, Fee, Item, Option, ProductPicture, Variant } from '../catalog-records';
import { MOST_PICTURES } from '../item-form';

/** All that a combo's form shows. */
export interface ComboSources {
  /**
   * Partial because a new combo has few fields or none yet, so readers must cope with undefined.
   */
  record: Partial<Combo>;
  /** A new combo is looked for among others when its answer was lost. */
  known: Combo[];
  items: Item[];
  variants: Variant[];
  options: Option[];
  categories: Category[];
  fees: Fee[];
  linked: ComboItem[];
  linkedFees: Fee[];
  pictures: ProductPicture[];
  salesTypes: SalesType[];
  rules: SalesRules;
}

export function comboFormMarkup(sources: ComboSources): Markup {
  const { record } = sources;
  // idr is added to the spread sources because ComboSources carries no money formatter of its own.
  return html`${raw(comboCatalogPrimaryFields(record, sources.categories))}
    ${raw(globalThis.NalvoComboCatalog?.render({ ...sources, idr }))}
    ${raw(comboFeeSection(sources))}
    ${raw(
      textArea({
        name: 'details',
        label: tr('Item Details'),
        value: record.details,
        placeholder: tr('Please enter item details'),
        more: html`maxlength="10000"`,
      }),
    )}
    ${raw(globalThis.NalvoItemPictures?.markup(language(), { maxImages: MOST_PICTURES }))}`;
}

/** What a combo is called and costs. */
function comboCatalogPrimaryFields(record: Partial<Combo>, categories: readonly Category[]): Markup {
  // The translated label serves as both placeholder and accessible name, since no visible label
  // stands beside the input.
  const named = (name: string, label: string, value: string | undefined, more: Markup) => {
    const text = tr(label);
    return html`<span class="field"><input name="${name}" value="${value}" placeholder="${text}" aria-label="${text}" data-no-translate ${raw(more)}></span>`;
  };
  // The double negation makes a flag that is missing from a new record count as unticked.
  const tick = (name: 'is_non_discounted' | 'is_recommended', label: string) =>
    html`<label class="tick-line"><input type="checkbox" class="tick-box" name="${name}"${!!record[name] && ' checked'}><span>${tr(label)}</span></label>`;
  // Dashes show the depth of the tree in a flat select: a category "Tea" at depth 2 becomes "— —
  // Tea", and one at depth 0 gets no dash.
  const places = registerCatalog.categoryTreeRows(categories).map(({ id, name, _depth }) => ({
    value: id,
    label: `${'— '.repeat(_depth)}${name}`,
    isName: true,
  }));
  // The data-combo-picture button starts empty; followFirstPicture finds it by that attribute and
  // fills it. The empty category choice comes first, so a combo can stay without a category.
  return html`<section class="combo-intro">
      <button type="button" class="combo-cover" data-combo-picture aria-label="${tr('Add pictures')}"></button>
      ${raw(named('name', 'Combo name', record.name, html`maxlength="120" required autofocus`))}
      ${raw(named('name_zh', 'Bilingual name', record.name_zh, html`maxlength="120"`))}
      ${raw(named('sku', 'Code / SKU', record.sku, html`maxlength="120"`))}
      ${raw(selectField({ name: 'category_id', label: tr('Category'), value: record.category_id }, [{ value: '', label: tr('Category') }, ...places]))}
    </section>
    <section class="combo-special"><h3>${tr('Special Item')}</h3>${raw([tick('is_non_discounted', 'Non-discounted item'), tick('is_recommended', 'Product recommendation')])}</section>
    <span class="field"><textarea name="description" rows="2" placeholder="${tr('Please enter a description')}" aria-label="${tr('Description')}" data-no-translate>${record.description}</textarea></span>
    <section class="combo-prices">
      <h3>${tr('Combo prices')}</h3>
      <p class="quiet">${tr('Set separate general and member prices for this combo.')}</p>
      <div class="field-pair">
        ${raw(moneyField({ name: 'sell_price', label: tr('General price'), value: record.sell_price, required: true }))}
        ${raw(moneyField({ name: 'member_price', label: tr('Member price (optional)'), value: record.member_price }))}
      </div>
    </section>`;
}
