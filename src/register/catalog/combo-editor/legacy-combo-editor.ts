/*
 * Draws and runs a plain form for the choices of a combo. All handlers share one LegacyEditor: a
 * press changes its picks in place, and refresh then writes counts, progress, price and the state
 * of the submit button from them to the page. The form therefore holds no picks of its own. On
 * submit, confirm builds a cart line from the picks and fields and hands it to commitCombo, which
 * may refuse it and leave the form open.
 */
import { X } from 'lucide';
import { type ChoiceGroup, choiceGroups, isFixed, limitText } from '../../../shared/catalog/combo-groups';
import { itemInitials } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { CartLine, Combo, ComboItem } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { amountIn } from '../../../shared/screen/fields';
import { namedToast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { posComboPrice } from '../../ticket/prices/client-pricing';
import { type EditorPanel, field, noteTicket } from '../product-editor/editor';
import { closePosProductEditor, openEditorPanel } from '../product-editor/editor-panel';
import { posLineFlagControls, readLineFlags } from '../product-editor/line-flags';
import { quantityField, stepQuantity } from '../product-editor/quantity-field';
import { type ComboPreset, comboLine, comboPlace, commitCombo, editedLine, isComponentAvailable } from './combo-line';

/** How often each component is picked, by its id. */
type Picks = Map<number, number>;

/**
 * Lives as long as the open form. A line of null means that a new combo is being added; otherwise
 * it is the cart line to replace.
 */
interface LegacyEditor {
  panel: EditorPanel;
  form: HTMLFormElement;
  combo: Combo;
  groups: ChoiceGroup[];
  picks: Picks;
  line: CartLine | null;
  isCurrent(): boolean;
}

/** A plain editor of a combo's choices, for when the builder could not be loaded. */
export function openLegacyPosComboEditor(combo: Combo, preset: ComboPreset = {}): void {
  const catalog = comboPlace();
  if (!catalog) return;
  const line = editedLine(preset);
  const groups = choiceGroups(combo.items);
  const label = `${tr(line ? 'Edit' : 'Build')} ${combo.name}`;
  const panel = openEditorPanel(catalog, label, editorForm(combo, groups, line));
  const editor: LegacyEditor = {
    panel,
    form: $<HTMLFormElement>('form', panel)!,
    combo,
    groups,
    picks: firstPicks(groups, line),
    line,
    isCurrent: noteTicket(panel, line),
  };
  listen(editor);
  // The form is drawn with zero counts and no price, so it must be refreshed once before use.
  refresh(editor);
  // Focus goes to the first choice that can be added, else to the quantity's plus button, else to
  // the submit button.
  const first = ['[data-add]:enabled', '[data-step="1"]', '[type="submit"]'].map(selector => $(selector, panel));
  first.find(Boolean)?.focus({ preventScroll: true });
}

/** A new combo takes what leaves no choice. */
function firstPicks(groups: ChoiceGroup[], line: CartLine | null): Picks {
  if (line) {
    // Saved picks whose component is no longer among the choices are dropped, as the form has no
    // card to show or remove them. A saved quantity that is missing or zero counts as 1.
    const choices = new Set(groups.flatMap(({ items }) => items.map(({ id }) => Number(id))));
    const saved = (line.combo_selections ?? []).filter(({ combo_item_id }) => choices.has(Number(combo_item_id)));
    return new Map(saved.map(({ combo_item_id, quantity }) => [Number(combo_item_id), Number(quantity) || 1]));
  }
  const picks: Picks = new Map();
  for (const { required, items } of groups) {
    const available = items.filter(isComponentAvailable);
    // A group that needs two is left open even with a single component available, since the
    // cashier may still have to decide how often to take it.
    if (required === 1 && available.length === 1) picks.set(Number(available[0]!.id), 1);
  }
  return picks;
}

function editorForm(combo: Combo, groups: ChoiceGroup[], line: CartLine | null): Markup {
  const { minimum } = comboLine(combo);
  const fixed = combo.items.filter(isFixed);
  const confirm = line ? 'Update combo' : state.editingOrderId ? 'Add item' : 'Add combo to order';
  return html`<form class="product-editor-form" novalidate>
    <div class="card product-editor-side">
      <header class="product-editor-head">
        <span class="cashier-product-editor-image" data-no-translate><span class="product-initials" aria-hidden="true">${itemInitials(combo.name)}</span></span>
        <div><span class="eyebrow">${tr(line ? 'Edit combo' : 'Build combo')}</span><h2 data-no-translate>${combo.name}</h2></div>
        <button type="button" class="button plain icon-only" data-editor-close aria-label="${tr('Close combo editor')}">${raw(icon(X))}</button>
        <p class="quiet product-editor-about" data-no-translate>${combo.description || tr('Choose the required items in each group.')}</p>
      </header>
      <div class="product-editor-price"><span class="quiet">${tr('Combo price')}</span><strong data-part="price"></strong></div>
      ${raw(quantityField(minimum, line?.quantity))}
      <label class="labelled-field"><span>${tr('Kitchen note')}</span>
        <span class="field"><input name="notes" placeholder="${tr('Optional preparation note')}" value="${line?.notes}"></span></label>
    </div>
    <div class="product-editor-choices">
      ${raw(fixed.length > 0 && includedList(fixed))}
      ${raw(groups.map(groupBox))}
      ${raw(posLineFlagControls(line, combo))}
    </div>
    <footer class="card product-editor-foot">
      <button type="button" class="button" data-editor-close>${tr('Cancel')}</button>
      <button type="submit" class="button primary">${tr(confirm)}</button>
    </footer>
  </form>`;
}

function includedList(fixed: ComboItem[]): Markup {
  const entries = fixed.map(
    row => html`<li data-no-translate>${unitsText(row, 1)}${row.variant_name && ` · ${row.variant_name}`}</li>`,
  );
  return html`<section class="choice-group"><h3>${tr('Included in every combo')}</h3><ul class="note">${raw(entries)}</ul></section>`;
}

/**
 * The units of one pick times the number of picks: a component of 2 units picked 3 times reads as
 * 6×.
 */
function unitsText({ quantity, item_name }: ComboItem, picks: number): string {
  return `${number((Number(quantity) || 1) * picks)}× ${item_name ?? ''}`;
}

/**
 * The position has to match the index in the editor's groups, because refresh finds the progress
 * badge by it. The 0 shown here lasts only until the first refresh.
 */
function groupBox({ name, required, items }: ChoiceGroup, position: number): Markup {
  return html`<fieldset class="choice-group" data-group="${position}">
    <legend><b data-no-translate>${name}</b> <small>${tr('Choose')} ${required}</small> <span class="badge" data-progress>0 / ${required}</span></legend>
    <div class="choices">${raw(items.map(choiceCard))}</div>
  </fieldset>`;
}

function choiceCard(row: ComboItem): Markup {
  const name = row.item_name ?? '';
  const picture = rowById(state.posData?.items, row.item_id)?.image_url;
  const delta = Number(row.price_delta) || 0;
  const units = Number(row.quantity) || 1;
  // Entries that don't apply are false and get filtered out, so a component of one unit without a
  // surcharge shows only its variant or the general caption.
  const caption = [
    row.variant_name || tr('Included choice'),
    delta > 0 && `+${idr(delta)}`,
    units !== 1 && `${number(units)} ${tr('per choice')}`,
  ];
  // Only the plus button is disabled for an unavailable component; minus keeps working, so a saved
  // pick that is no longer sold can still be taken out.
  return html`<div class="combo-choice-card" data-choice="${row.id}">
    <span class="combo-choice-image" data-no-translate><span class="product-initials" aria-hidden="true">${itemInitials(name)}</span>${raw(!!picture && html`<img src="${picture}" alt="">`)}</span>
    <span data-no-translate><strong>${name}</strong><small>${caption.filter(Boolean).join(' · ')}</small></span>
    <span class="stepper">
      <button type="button" data-remove aria-label="${tr('Remove')} ${name}">−</button>
      <b data-count>0</b>
      <button type="button" data-add aria-label="${tr('Add')} ${name}" ${!isComponentAvailable(row) && 'disabled'}>+</button>
    </span>
  </div>`;
}

function listen(editor: LegacyEditor): void {
  const { panel, form } = editor;
  form.addEventListener('click', event => {
    // Clicks that stepQuantity has handled are not looked at again as presses on a choice.
    if (!stepQuantity(form, event)) press(editor, event.target as Element);
  });
  // Ticking the gift box changes the price shown, which no click on a choice would refresh.
  form.addEventListener('change', () => refresh(editor));
  form.addEventListener('submit', event => {
    event.preventDefault();
    confirm(editor);
  });
  panel.addEventListener('keydown', event => {
    if (event.key !== 'Escape') return;
    // Keeps the same key press from also reaching handlers further up the page.
    event.stopPropagation();
    closePosProductEditor();
  });
}

function press(editor: LegacyEditor, target: Element): void {
  const button = target.closest<HTMLElement>('button');
  // This is NaN for a button outside the cards, which does no harm because only add and remove use
  // it, and those sit inside a card.
  const choice = Number(button?.closest<HTMLElement>('[data-choice]')?.dataset['choice']);
  if (!button) return;
  if (button.matches('[data-editor-close]')) {
    closePosProductEditor();
    return;
  }
  if (button.matches('[data-add]')) addPick(editor, choice);
  if (button.matches('[data-remove]')) setPicks(editor.picks, choice, (editor.picks.get(choice) ?? 0) - 1);
  refresh(editor);
}

/** Where one must be chosen, another choice takes its place. */
function addPick({ groups, picks }: LegacyEditor, choice: number): void {
  // The group always exists, because the add buttons are drawn from these same groups.
  const group = groups.find(({ items }) => items.some(({ id }) => Number(id) === choice))!;
  // Emptying the group first makes room for the new choice. Pressing the chosen one again leaves
  // it at 1, as its old count is gone too.
  if (group.required === 1) for (const { id } of group.items) picks.delete(Number(id));
  // A full group ignores the press: with two required and two picked, a third add changes nothing.
  if (countOf(group, picks) < group.required) setPicks(picks, choice, (picks.get(choice) ?? 0) + 1);
}

/**
 * A count of zero or less deletes the entry, so each id in the map is really picked. The summary
 * and the saved selections rely on that.
 */
function setPicks(picks: Picks, choice: number, count: number): void {
  if (count > 0) picks.set(choice, count);
  else picks.delete(choice);
}

function countOf({ items }: ChoiceGroup, picks: Picks): number {
  return items.reduce((sum, { id }) => sum + (picks.get(Number(id)) ?? 0), 0);
}

function refresh(editor: LegacyEditor): void {
  const { form, groups, picks } = editor;
  // Stays true for a combo without groups, which can be confirmed at once.
  let isComplete = true;
  for (const [position, group] of groups.entries()) {
    const count = countOf(group, picks);
    // The upper bound is required and the lower one is minimum. A group with a minimum of 1 and 2
    // required accepts one or two picks.
    const isWithin = count >= group.minimum && count <= group.required;
    isComplete &&= isWithin;
    const badge = $(`[data-group="${position}"] [data-progress]`, form)!;
    badge.textContent = `${count} / ${limitText(group)}`;
    badge.classList.toggle('good', isWithin);
  }
  for (const card of $$('[data-choice]', form)) {
    const count = picks.get(Number(card.dataset['choice'])) ?? 0;
    card.classList.toggle('selected', count > 0);
    $('[data-count]', card)!.textContent = String(count);
  }
  for (const flag of $$('.line-flag', form))
    flag.classList.toggle('active', $<HTMLInputElement>('input', flag)!.checked);
  // This flag is the only record of whether the choices are complete; confirm reads it back from
  // the button.
  $<HTMLButtonElement>('[type="submit"]', form)!.disabled = !isComplete;
  $('[data-part="price"]', form)!.textContent = readLineFlags(form).is_gift ? tr('Free · Rp0') : idr(priceOf(editor));
}

function selectionsOf(picks: Picks): NonNullable<CartLine['combo_selections']> {
  return [...picks].map(([combo_item_id, quantity]) => ({ combo_item_id, quantity }));
}

/**
 * An agreed price wins over the calculated one, even if it is 0, and stays the same when the picks
 * change. With an override of 40,000, adding a snack for 3,000 still gives 40,000.
 */
function priceOf({ combo, picks, line }: LegacyEditor): number {
  return line?.priceOverride ?? posComboPrice(combo, undefined, selectionsOf(picks));
}

function confirm(editor: LegacyEditor): void {
  const { form, combo, picks, line } = editor;
  // The submit event can arrive although the button is disabled, so that is checked here too. The
  // form is marked novalidate, so the fields are validated only by this explicit call.
  if ($<HTMLButtonElement>('[type="submit"]', form)!.disabled || !form.reportValidity()) return;
  const common = comboLine(combo);
  const flags = readLineFlags(form);
  const taken = commitCombo(
    {
      ...common,
      quantity: Math.max(common.minimum, Number(amountIn(field(form, 'quantity'))) || common.minimum),
      unitPrice: flags.is_gift ? 0 : priceOf(editor),
      ...(line?.priceOverride != null && { priceOverride: line.priceOverride }),
      ...(line?.priceApprovalToken && { priceApprovalToken: line.priceApprovalToken }),
      variantName: summary(editor),
      combo_selections: selectionsOf(picks),
      notes: field(form, 'notes').value.trim(),
      ...flags,
    },
    combo,
    line,
    editor.isCurrent,
  );
  // A refused line gets no success message, and the form stays open with its picks.
  if (taken) namedToast(trAbout(combo.name, line ? '{x} updated.' : '{x} added.'));
}

/**
 * Lists the fixed components first, then the picked ones in the order of the groups, not of the
 * presses. Fixed components have no entry in picks and count once, so one of 2 units reads as 2×.
 */
function summary({ combo, groups, picks }: LegacyEditor): string {
  const picked = groups.flatMap(({ items }) => items).filter(({ id }) => picks.has(Number(id)));
  return [...combo.items.filter(isFixed), ...picked]
    .map(row => `${unitsText(row, picks.get(Number(row.id)) ?? 1)}${row.variant_name ? ` (${row.variant_name})` : ''}`)
    .join(' · ');
}
