/*
 * Draws a combo's choices as an ordinary form in the menu's dialog and hands the result to the
 * caller. The form's fields are the only state: each input reads the selections anew to show the
 * price, and submitting reads them again and checks them group by group. Only when all groups are
 * complete does the dialog close and onCommit get the selections.
 */
import { type ChoiceGroup, isFixed, limitText } from '../../shared/catalog/combo-groups';
import { sum } from '../../shared/money/money';
import { idr } from '../../shared/money/rupiah';
import { html, type Markup, raw } from '../../shared/page/html';
import type { GuestComboSelection, PublicCombo, PublicComboItem } from '../../shared/records';
import { partText } from '../catalog/product-card';
import { tr } from '../frame/language';
import { closeModal, modal } from '../frame/menu-dialog';
import { toast } from '../frame/notices';

interface PlainChoice {
  combo: PublicCombo;
  groups: ChoiceGroup<PublicComboItem>[];
  available: (part: PublicComboItem) => boolean;
  priceForSelection: (selections: GuestComboSelection[]) => number;
  onCommit: (selections: GuestComboSelection[]) => void;
}

/** Asks for a combo's choices with plain fields, where the picker's script is missing. */
export function openPlainChoice({ combo, groups, available, priceForSelection, onCommit }: PlainChoice): void {
  // Fixed parts are only listed. They have no field, so they never appear among the selections.
  const included = combo.items.filter(isFixed).map(part => partText(part, part.quantity));
  modal(html`<header class="modal-head"><p class="eyebrow">Combo</p><h2 data-no-translate>${combo.name}</h2>
      <p>Choose the required items in each group.</p></header>
    <form class="sheet-body" id="guest-combo-form">
      <p><span>Combo price</span>: <b data-combo-price>${idr(priceForSelection([]))}</b></p>
      ${raw(included.length > 0 && html`<section class="note"><h3>Included in every combo</h3><p data-no-translate>${included.join(' · ')}</p></section>`)}
      ${raw(groups.map((group, place) => groupFields(group, place, available)))}
      <footer class="sheet-foot"><button type="button" class="button" data-dialog-close>Cancel</button><button class="button primary">Add combo</button></footer>
    </form>`);
  const form = document.getElementById('guest-combo-form') as HTMLFormElement;
  form.addEventListener('input', () => {
    // The price follows whatever is entered, before any check, so priceForSelection also gets
    // incomplete selections and quantities beyond a group's limit.
    form.querySelector('[data-combo-price]')!.textContent = idr(priceForSelection(selectionsOf(form)));
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    const selections = selectionsOf(form);
    // Only the first incomplete group is named; the dialog stays open with everything that was
    // entered.
    const wrong = groups.find(group => !isComplete(group, selections));
    if (wrong) {
      toast(`${tr('Choose')} ${limitText(wrong)} ${tr('for')} ${wrong.name}.`, 'error');
      return;
    }
    closeModal();
    onCommit(selections);
  });
}

function groupFields(group: ChoiceGroup<PublicComboItem>, place: number, available: PlainChoice['available']): Markup {
  const parts = group.items.map(part => {
    const isThere = available(part);
    const off = !isThere && ' disabled';
    // A missing surcharge counts as 0, and only one above 0 is shown.
    const delta = Number(part.price_delta ?? 0);
    const detail = html`<small><span>${isThere ? part.variant_name || 'Included choice' : 'Sold out'}</span>${delta > 0 && ` · +${idr(delta)}`}</small>`;
    // Radios of a group share a name made from its place, so the browser allows one of them; their
    // value of 1 becomes the quantity.
    return group.required === 1
      ? html`<label class="choice"><input type="radio" name="part-${place}" value="1" data-part="${part.id}"${off}><span><b data-no-translate>${part.name}</b>${raw(detail)}</span></label>`
      : html`<label class="labelled-field"><span data-no-translate>${part.name}</span>
          <span class="field"><input type="number" min="0" max="${group.required}" step="1" value="0" data-part="${part.id}" aria-label="${tr('Quantity of')} ${part.name}"${off}></span>${raw(detail)}</label>`;
  });
  return html`<fieldset class="group"><legend><span data-no-translate>${group.name}</span> <small><span>choose</span> ${limitText(group)}</small></legend>${raw(parts)}</fieldset>`;
}

/**
 * A radio counts when checked, a number field unless it is 0. A field left empty reads as 0 and
 * drops out, while -1 or 1.5 stays in so that isComplete can refuse it.
 */
function selectionsOf(form: HTMLFormElement): GuestComboSelection[] {
  return [...form.querySelectorAll<HTMLInputElement>('[data-part]')]
    .filter(({ type, checked, value }) => (type === 'radio' ? checked : Number(value) !== 0))
    .map(({ dataset, value }) => ({ combo_item_id: Number(dataset['part']), quantity: Number(value) }));
}

/**
 * Each quantity is checked as well as the total: with 3 required, 4 and -1 add up to 3 but are
 * still refused. A group with nothing chosen counts 0 and passes only if its minimum is 0.
 */
function isComplete({ items, minimum, required }: ChoiceGroup<PublicComboItem>, all: GuestComboSelection[]): boolean {
  const quantities = all
    .filter(({ combo_item_id }) => items.some(({ id }) => id === combo_item_id))
    .map(({ quantity }) => quantity);
  const count = sum(quantities);
  return (
    quantities.every(quantity => Number.isInteger(quantity) && quantity > 0) && count >= minimum && count <= required
  );
}
