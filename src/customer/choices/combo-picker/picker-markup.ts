/*
 * Draws the combo dialog as markup: head, price, the parts that are always in it, a fieldset for
 * each group, and the foot with its buttons. It has no handlers and knows nothing of earlier
 * choices; the code that mounts it finds its places by the data-combo attributes and the classes,
 * so a renamed one must change there too. The fixed words go through pickerText, while names from
 * the menu are shown as they are.
 */
import { isFixed, limitText } from '../../../shared/catalog/combo-groups';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { GuestComboSelection, PublicCombo, PublicComboItem } from '../../../shared/records';
import type { IsAvailable, PickerGroup } from './picker-model';
import { type PageTranslation, type PickerText, pickerText } from './picker-texts';

export interface PickerView {
  combo: PublicCombo;
  /**
   * A group's place in this list is its only key in the page, for the fieldset and for the names
   * of its radio buttons.
   */
  groups: readonly PickerGroup[];
  /**
   * Left out, it lets every part be chosen.
   */
  available?: IsAvailable;
  formatMoney: (amount: number) => string;
  /**
   * Has to work for unfinished choices too: the first drawing passes an empty list.
   */
  priceForSelection: (selections: GuestComboSelection[]) => number;
  i18n?: PageTranslation | undefined;
}

/** The whole dialog, with nothing chosen yet. */
export function render({ combo, groups, available = () => true, ...view }: PickerView): Markup {
  const { formatMoney, priceForSelection } = view;
  const text = pickerText(view.i18n);
  // Fixed parts are only listed. They have no card, and so no id that a control could send.
  const included = combo.items
    .filter(isFixed)
    .map(({ quantity, name }) => html`<li>✓ ${quantity}× <span data-no-translate>${name}</span></li>`);
  const choices = groups.map((group, place) => groupMarkup(group, place, { available, formatMoney, text }));
  const { image_url } = combo;
  return html`<header class="modal-head${image_url && ' with-picture'}">
      ${raw(image_url && html`<img class="sheet-picture" src="${image_url}" alt="">`)}
      <p class="eyebrow">${text('Combo')}</p><h2 data-no-translate>${combo.name}</h2><p>${text('Build your combo')}</p>
    </header>
    <form class="sheet-body combo-picker">
      <p class="combo-price"><span>${text('Combo price')}</span><strong data-combo-price>${formatMoney(priceForSelection([]))}</strong></p>
      ${raw(included.length > 0 && html`<section class="note"><h3>${text('Included in every combo')}</h3><ul>${raw(included)}</ul></section>`)}
      <p class="quiet">${text('Choose the required items in each group.')}</p>
      ${raw(choices)}
      <p class="note warn" role="alert" data-combo-refusal hidden>${text('Choose a whole-number quantity within the group limit.')}</p>
      <footer class="sheet-foot">
        <p aria-live="polite" data-combo-summary>${text('Complete each group to continue')}</p>
        <button type="button" class="button" data-combo-cancel>${text('Cancel')}</button>
        <button type="submit" class="button primary" disabled>${text('Add combo')}</button>
      </footer>
    </form>`;
}

/**
 * Used for the first drawing and for each later one. As both word it alike, a group that is still
 * at 0 isn't written again, and its live region stays silent.
 */
export function progressText(group: PickerGroup, count: number, text: PickerText): string {
  return `${count} / ${limitText(group)} ${text('selected')}`;
}

interface GroupView {
  available: IsAvailable;
  formatMoney: PickerView['formatMoney'];
  text: PickerText;
}

function groupMarkup(group: PickerGroup, place: number, view: GroupView): Markup {
  const { available, text } = view;
  // True only when not a single part can be had; one sold-out part among others doesn't bring up
  // the note.
  const isHopeless = !group.items.some(available);
  return html`<fieldset class="group combo-group" data-combo-group="${place}">
    <legend><span data-no-translate>${group.name}</span><small>${text('Choose')} ${limitText(group)}</small></legend>
    <p class="combo-progress" aria-live="polite"><span data-combo-progress>${progressText(group, 0, text)}</span> <b data-combo-tick hidden>✓</b></p>
    ${raw(group.items.map(part => partMarkup(part, group, place, view)))}
    ${raw(isHopeless && html`<p class="note warn">${text('This group cannot be completed because some items are sold out.')}</p>`)}
  </fieldset>`;
}

function partMarkup(
  part: PublicComboItem,
  group: PickerGroup,
  place: number,
  { available, formatMoney, text }: GroupView,
): Markup {
  const { id, name, variant_name, quantity, price_delta } = part;
  const isThere = available(part);
  // Goes on the input and the plus button. The minus button needs no such case, as it starts
  // disabled at 0.
  const off = !isThere && ' disabled';
  // Drops what says nothing: "Large" with 2 to a unit gives "Large · 2×", while a single one
  // without a variant gives an empty text and no line.
  const detail = [variant_name, quantity > 1 && `${quantity}×`].filter(Boolean).join(' · ');
  const delta = Number(price_delta ?? 0);
  // A part that can't be had says so in place of its price. Otherwise a surcharge gets a plus,
  // such as 5000 with "+" before the amount, and a difference of 0 isn't mentioned.
  const cost = isThere ? delta !== 0 && `${delta > 0 ? '+' : ''}${formatMoney(delta)}` : text('Sold out');
  const words = html`<span class="combo-part"><b data-no-translate>${name}</b>${raw(detail && html`<small data-no-translate>${detail}</small>`)}${raw(cost && html`<small>${cost}</small>`)}</span>`;
  // With one to choose, radio buttons do: they share a name within the group, so the browser
  // itself lets go of the former choice.
  if (group.required === 1)
    return html`<label class="choice" data-combo-card="${id}"><input type="radio" name="combo-group-${place}" value="${id}" data-combo-choice${off}><span>${raw(words)}</span></label>`;
  // The name is part of the label because each card has the same three controls, which would
  // otherwise sound alike to a screen reader.
  const label = (english: string) => `${text(english)}: ${name}`;
  // The bounds of the field hold for this part alone and serve the form's own validation. That all
  // parts together stay within the group is up to the model.
  return html`<div class="combo-card" data-combo-card="${id}">${raw(words)}
    <span class="stepper"><button type="button" data-combo-step="-1" aria-label="${label('Decrease quantity')}" disabled>−</button>
      <input type="number" inputmode="numeric" min="0" max="${group.required}" step="1" value="0" aria-label="${label('Quantity')}"${off}>
      <button type="button" data-combo-step="1" aria-label="${label('Increase quantity')}"${off}>+</button></span></div>`;
}
