/*
 * Draws the ticket side of the combo builder and refreshes the parts that depend on the choices.
 * ticketSide runs once and leaves the price, the unit count and the list of selected products
 * empty, so refreshTicketSide has to follow it and run again after each change to the selection,
 * the price or the gift flag. The refresh takes everything from the builder's model and fields and
 * keeps no state of its own. Its rows carry the component's id, which tells the edit and drop
 * actions which component is meant.
 */
import { Delete, Pencil } from 'lucide';
import { isFixed } from '../../../shared/catalog/combo-groups';
import { AMOUNT_FIELD } from '../../../shared/money/amount-field';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { MOST_OF_A_LINE } from '../../../shared/prices/cart-lines';
import { splitPrintLabel } from '../../../shared/print-label';
import { quantityText } from '../../../shared/quantity';
import type { Combo } from '../../../shared/records';
import { decimalInput } from '../../../shared/screen/fields';
import { type Builder, type ComboBuilderOptions, MEMO_LENGTH, part, redraw } from './builder';
import { text } from './builder-texts';
import { comboPrice } from './combo-price';
import { nameFor } from './component-choices';
import { selectionText, unitsOf } from './component-texts';
import { picture } from './picture';
import { stepper } from './stepper';

/** The left side: the combo, its price and number, and what is in it so far. */
export function ticketSide({ combo, existing, authorizePrice }: ComboBuilderOptions): Markup {
  const minimum = minimumOf(combo);
  // A saved quantity below the minimum is raised to it: with a minimum of 2, a line of 1 opens as
  // 2 and a line of 4 stays 4. A new combo starts at the minimum.
  const quantity = Math.max(minimum, existing?.quantity || minimum);
  return html`<section class="card combo-ticket">
    <header class="combo-head">
      ${raw(picture(combo.name, combo.image_url))}
      <div data-no-translate><h2>${combo.name}</h2><p class="quiet">${secondName(combo)}</p></div>
    </header>
    <div class="combo-price">
      <div>
        <span class="quiet">${text('Combo price')}</span>
        <strong data-combo-part="price"></strong>
      </div>
      ${raw(
        authorizePrice &&
          html`<button type="button" class="button plain icon-only" data-combo-action="price"
            aria-label="${text('Change combo price')}" aria-expanded="false">${raw(icon(Pencil))}</button>`,
      )}
      ${raw(
        stepper(
          html`<input data-combo-part="quantity" ${raw(decimalInput(quantity))} required
            aria-label="${text('Quantity')}" min="${minimum}" max="${MOST_OF_A_LINE}" step="1">`,
        ),
      )}
    </div>
    <div class="combo-price-pane" data-combo-part="price-pane" hidden>
      <label class="labelled-field">
        <span>${text('Combo price')}</span>
        <span class="field"><input data-combo-part="new-price" ${raw(AMOUNT_FIELD)}
          title="${text('Enter an amount from 0 to 999999999.')}"></span>
        <small>${text('New price applies only to this ticket.')}</small>
      </label>
      <button type="button" class="button strong" data-combo-action="save-price">${text('Save price')}</button>
    </div>
    <label class="field combo-memo">
      <span class="quiet">${text('Memo')}</span>
      <input data-combo-part="memo" maxlength="${MEMO_LENGTH}" value="${splitPrintLabel(existing?.notes).memo}">
    </label>
    <header class="combo-selected-head">
      <h3><b class="badge accent" data-combo-part="units"></b>${text('Selected products')}</h3>
      <button type="button" class="button plain icon-only" data-combo-action="clear"
        aria-label="${text('Clear selections')}" title="${text('Clear selections')}">${raw(icon(Delete))}</button>
    </header>
    <ul class="combo-selected" data-combo-part="selected"></ul>
  </section>`;
}

/**
 * A min_order that is missing, zero or not a number counts as 1, and so does a negative one
 * through Math.max.
 */
function minimumOf(combo: Combo): number {
  return Math.max(1, Number(combo.min_order) || 1);
}

/**
 * The Chinese name is used only if it differs from the main one, so the heading doesn't show the
 * same name twice; otherwise the description takes its place.
 */
function secondName({ name, name_zh, description }: Combo): string | undefined {
  return name_zh && name_zh !== name ? name_zh : description;
}

/** Brings price and contents in step with the choices. */
export function refreshTicketSide(builder: Builder): void {
  const { model, options } = builder;
  // The gift box is drawn by the footer, so the footer has to be on the page before this runs.
  const gift = part<HTMLInputElement>(builder, 'is_gift').checked;
  // A gift shows as 0 without touching the price on the builder, which comes back once the box is
  // unticked.
  part(builder, 'price').textContent = options.formatMoney(gift ? 0 : comboPrice(builder));
  // Adds up the same unitsOf figures that the rows show, so the badge in the heading equals the
  // sum of the row badges. Each selected id has to exist in byId.
  const units = [...model.selected].reduce((sum, [id, selection]) => sum + unitsOf(model.byId.get(id)!, selection), 0);
  part(builder, 'units').textContent = quantityText(units);
  const rows = [...model.selected.keys()].map(id => selectedRow(builder, id));
  redraw(
    builder,
    'selected',
    rows.length ? html`${raw(rows)}` : html`<li class="empty quiet">${text('No products selected')}</li>`,
  );
}

function selectedRow({ model, options }: Builder, id: number): Markup {
  const row = model.byId.get(id)!;
  const selection = model.selected.get(id)!;
  const name = nameFor(row, options.catalog);
  // The name opens the component for editing. A fixed component gets a badge instead of the drop
  // button, in line with the footer, which hides its remove button for it.
  return html`<li>
    <button type="button" class="combo-selected-name" data-combo-action="edit" data-id="${id}" data-no-translate>
      <b class="badge">${quantityText(unitsOf(row, selection))}</b>
      <span><b>${name}</b><small>${selectionText(row, selection, options.catalog)}</small></span>
    </button>
    ${raw(
      isFixed(row)
        ? html`<span class="badge">${text('Default')}</span>`
        : html`<button type="button" class="button plain icon-only" data-combo-action="drop" data-id="${id}"
            aria-label="${text('Remove')} ${name}">${raw(icon(Delete))}</button>`,
    )}
  </li>`;
}
