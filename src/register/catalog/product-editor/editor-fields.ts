/*
 * Builds the markup of the product editor from one description of how it starts. It is drawn once:
 * the elements for the price, the price tiers and the measure stay empty and carry a `data-part`
 * name, by which other code finds and fills them. The field names are a contract with the code
 * that reads the form back into a ticket line, so a renamed field must change on both sides. Which
 * sections appear depends on the item's choices, the register's profile and the cashier's
 * permissions.
 */
import { Pencil, X } from 'lucide';
import { isDefaultOption, itemInitials } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { PRINT_LABELS, splitPrintLabel } from '../../../shared/print-label';
import type { CartLine, Item, ItemTopping, Option, Variant } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { posCanEditPrices } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { saleUnitHint } from '../../ticket/prices/line-measures';
import type { ItemChoices } from '../item-choices';
import { leastQuantity } from '../item-choices';
import { productNames } from '../products/card-face';
import { posLineFlagControls } from './line-flags';
import { pricePanel } from './price-panel-fields';
import { quantityField } from './quantity-field';
import { posPriceChoiceCaption, posVariantGroups } from './variant-fields';

/** What an editor shows at first. */
export interface EditorStart {
  item: Item;
  choices: ItemChoices;
  /** Without what the line has kept, though it has sold out. */
  left: ItemChoices;
  /**
   * Null for a new line; otherwise it supplies the quantity, the note, the label, the toppings and
   * the flags shown at first.
   */
  line: CartLine | null;
  scanned: boolean;
  option: Option | undefined;
  /** The barcode stands for the option; there is nothing to choose. */
  optionLocked: boolean;
  /**
   * Ticked at first.
   */
  variants: Variant[];
  variantsLocked: boolean;
}

export function editorForm(start: EditorStart): Markup {
  // `choices` decides what is drawn, `left` only what is marked as sold out. A sold-out choice
  // that the line has kept is therefore still there to be read back.
  const { item, choices, left, line, option, variants, variantsLocked } = start;
  const { memo } = splitPrintLabel(line?.notes);
  // An edited line gets nothing chosen for it: if it had no variant in an optional group, opening
  // and saving it would add one that nobody picked.
  const selectsFirst = !line && !!state.cashierProfile?.behavior.select_first_variant_by_default;
  // `novalidate` lets the submit event through even when a field is invalid; `validateDraft` then
  // calls `reportValidity` itself.
  return html`<form class="product-editor-form" novalidate>
    <div class="card product-editor-side">
      ${raw(head(start))}
      ${raw(prices())}
      ${raw(quantityField(leastQuantity(item, option), line?.quantity, item))}
      ${raw(tiers())}
      ${raw(posCanEditPrices() && pricePanel(item, choices))}
      <label class="labelled-field">
        <span>${tr('Kitchen note')}</span>
        <span class="field"><input name="notes" placeholder="${tr('Optional preparation note')}" value="${memo}"></span>
      </label>
    </div>
    <div class="product-editor-choices">
      ${raw(choices.options.length > 0 && optionList(start))}
      ${raw(posVariantGroups(choices.variantGroups, item, variants, selectsFirst, variantsLocked, left.variants))}
      ${raw(choices.toppings.length > 0 && toppingBoxes(choices.toppings, line, left.toppings))}
      ${raw(!!state.cashierProfile?.behavior.print_label && labelList(line))}
      ${raw(unitPreview(item))}
      ${raw(posLineFlagControls(line, item))}
    </div>
    <footer class="card product-editor-foot">
      <button type="button" class="button" data-editor-close>${tr('Cancel')}</button>
      <button type="submit" class="button primary" data-part="add">${addLabel(line)}</button>
    </footer>
  </form>`;
}

/**
 * The price panel uses this as well, to put the caption back when it closes. An edited line comes
 * before an edited order.
 */
export function addLabel(line: CartLine | null): string {
  if (line) return tr('Update item');
  return tr(state.editingOrderId ? 'Add item' : 'Add to order');
}

function head({ item, line, scanned }: EditorStart): Markup {
  const { primary } = productNames(item);
  // An edited line comes first: it says 'Edit order item' even if `scanned` is set.
  const overline = line ? 'Edit order item' : scanned ? 'Barcode matched' : 'Customize item';
  const others = otherNames(item).join(' / ');
  return html`<header class="product-editor-head">
    <span class="cashier-product-editor-image" data-no-translate>
      <span class="product-initials" aria-hidden="true">${itemInitials(primary)}</span>
      ${raw(!!item.image_url && html`<img src="${item.image_url}" alt="">`)}
    </span>
    <div>
      <span class="eyebrow">${tr(overline)}</span>
      <h2 data-no-translate>${primary}</h2>
      ${raw(!!others && html`<p class="quiet" data-no-translate>${others}</p>`)}
    </div>
    <button type="button" class="button plain icon-only" data-editor-close aria-label="${tr('Close item editor')}">${raw(icon(X))}</button>
    <p class="quiet product-editor-about">${raw(
      item.description
        ? html`<span data-no-translate>${item.description}</span>`
        : html`${tr('Choose the quantity and available options.')}`,
    )}</p>
  </header>`;
}

/** The names that the title doesn't show. */
function otherNames(item: Item): string[] {
  const { primary, secondary } = productNames(item);
  // The added hyphen makes both 'zh' and 'zh-CN' match, but no longer code that merely begins with
  // the same letters.
  if (globalThis.NalvoPosMenuLanguage && `${language()}-`.startsWith('zh-')) return secondary ? [secondary] : [];
  const names: Record<string, unknown> = { ...item };
  // The mere presence of the `bilingual_name` key, even with an empty value, leaves out the four
  // single-language names after it. `name_en` is looked at either way.
  const fields = [
    'bilingual_name',
    'name_en',
    ...('bilingual_name' in item ? [] : ['name_zh', 'name_id', 'name_ko', 'name_ja']),
  ];
  const others = fields
    .map(name => String(names[name] ?? '').trim())
    .filter(name => name && name !== item.name && name !== primary);
  // Two fields may hold the same text; it is shown once, at the place where it came first.
  return [...new Set(others)];
}

function prices(): Markup {
  // The pencil and the price panel hang on the same permission, so they are both there or both
  // missing. Opening the panel touches both.
  return html`<div class="product-editor-price">
      <span class="quiet">${tr('Unit price')}</span>
      <strong data-part="price"></strong>
      ${raw(
        posCanEditPrices() &&
          html`<button type="button" class="button plain icon-only" data-part="edit-price" aria-expanded="false" aria-label="${tr('Change item price')}">${raw(icon(Pencil))}</button>`,
      )}
    </div>`;
}

function tiers(): Markup {
  // Both amounts are filled in later. For an item priced by its variants the first reads 'From
  // Rp85.000' until one is chosen.
  return html`<dl class="price-tiers">
      <div><dt>${tr('General price')}</dt><dd data-part="general"></dd></div>
      <div><dt>${tr('Member price')}</dt><dd data-part="member"></dd></div>
    </dl>`;
}

function optionList({ item, choices, left, option, optionLocked }: EditorStart): Markup {
  const rows = choices.options.map(row => {
    // A minimum of 1, or none at all, isn't worth a word.
    const least = Number(row.min_order) > 1 ? `${tr('minimum')} ${row.min_order}` : '';
    const name = isDefaultOption(row) ? tr('Default') : row.name;
    // Compared by identity, so `left` must hold the very row objects of `choices`; copies would
    // all read as sold out.
    const soldOut = !left.options.includes(row) && tr('Sold out');
    const caption = [name, soldOut, posPriceChoiceCaption(item, [], row), least];
    return html`<option value="${row.id}" ${row === option && 'selected'}>${caption.filter(Boolean).join(' · ')}</option>`;
  });
  // A locked option is sent by the hidden input below. If the list kept the name `option_id` too,
  // `namedItem` would return a list of both elements, and its `value` would be empty.
  const name = optionLocked ? 'shown_option' : 'option_id';
  // The blank entry is left out only for a single option that is already chosen. Elsewhere it lets
  // the cashier leave the choice open, and `required` then makes the form invalid.
  return html`<label class="labelled-field">
    <span>${tr('Variants')}</span>
    <span class="field"><select name="${name}" required data-no-translate ${optionLocked && 'disabled'}>
      ${raw((choices.options.length > 1 || !option) && html`<option value="">${tr('Choose an option')}</option>`)}
      ${raw(rows)}
    </select></span>
    ${raw(
      optionLocked &&
        html`<input type="hidden" name="option_id" value="${option?.id}"><small>${tr('Selected automatically by the scanned barcode.')}</small>`,
    )}
  </label>`;
}

function toppingBoxes(toppings: readonly ItemTopping[], line: CartLine | null, left: readonly ItemTopping[]): Markup {
  const boxes = toppings.map(topping => {
    const { id, name, price, image_url } = topping;
    // A missing price counts as 0 and reads as free.
    const details = [!left.includes(topping) && tr('Sold out'), Number(price) ? `+${idr(Number(price))}` : tr('Free')];
    const isChosen = !!line?.toppings?.some(({ topping_id }) => sameId(topping_id, id));
    return html`<label class="choice topping-choice${isChosen && ' selected'}">
      <input type="checkbox" name="topping" value="${id}" data-topping ${isChosen && 'checked'}>
      <span>
        <span class="topping-choice-image" data-no-translate>
          <span class="product-initials" aria-hidden="true">${itemInitials(name)}</span>
          ${raw(!!image_url && html`<img src="${image_url}" alt="" loading="lazy">`)}
        </span>
        <span><strong data-no-translate>${name}</strong><small>${details.filter(Boolean).join(' · ')}</small></span>
      </span>
    </label>`;
  });
  return html`<fieldset class="choice-group">
    <legend><b>${tr('Toppings')}</b> <small>${tr('Choose any extras')}</small></legend>
    <div class="choices">${raw(boxes)}</div>
  </fieldset>`;
}

function labelList(line: CartLine | null): Markup {
  // The label is kept at the front of the line's notes, so it is split off here, while
  // `editorForm` puts the rest into the note field.
  const { label: chosen } = splitPrintLabel(line?.notes);
  const labels = PRINT_LABELS.map(
    label => html`<option value="${label}" ${label === chosen && 'selected'}>${label}</option>`,
  );
  return html`<label class="labelled-field print-label">
    <span>${tr('Print label')}</span>
    <span class="field"><select name="print_label" data-no-translate><option value="">—</option>${raw(labels)}</select></span>
  </label>`;
}

/** What the quantity comes to, for items that aren't sold by the piece. */
function unitPreview(item: Item): Markup | null {
  // Without a hint there is no `measure` element at all, so whoever fills it has to expect that.
  const hint = saleUnitHint(item);
  return hint ? html`<p class="note unit-preview"><span>${hint}</span><b data-part="measure"></b></p>` : null;
}
