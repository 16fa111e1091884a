/*
 * Opens the form where a cashier chooses an item's option, variants, quantity and price, and turns
 * it into a ticket line. Opening works out the starting choices and builds one editor object,
 * which the listeners, the price panel and the saving code share. A changed choice passes through
 * followForm, which refreshes the form and then the price panel. Submitting goes to add, which
 * commits the line directly or, with the price panel open, leaves both price and line to
 * savePriceDraft.
 */
import { acceptAmount } from '../../../shared/money/amount-field';
import { isDoubleTap } from '../../../shared/page/steady-list';
import type { CartLine, Item, Variant } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import type { ItemPreset } from '../add-item';
import { type ItemChoices, itemOptions, singleChoiceVariants } from '../item-choices';
import { productNames } from '../products/card-face';
import { buildDraftLine, commitDraftLine, validateDraft } from './draft-line';
import { type Editor, noteTicket, part } from './editor';
import { type EditorStart, editorForm } from './editor-fields';
import { closePosProductEditor, openEditorPanel } from './editor-panel';
import { closePricePanel, followChoices, isPricePanelOpen, openPricePanel, syncPricePanel } from './price-panel';
import { stepQuantity } from './quantity-field';
import { savePriceDraft } from './save-price';
import { showMeasure, syncEditor } from './sync-editor';

export interface EditorPreset extends ItemPreset {
  /** The ticket line to edit. */
  editIndex?: number | null;
}

/** Asks for everything that can be chosen of an item, in the place of the products. */
export function openPosProductEditor(item: Item, choices: ItemChoices, preset: EditorPreset = {}): void {
  const catalog = $('.cashier-catalog');
  if (!catalog) {
    toast(tr('Open the menu before editing an item.'), 'error');
    return;
  }
  // Comes after the check for the catalog, so a refused opening leaves an editor that is already
  // open alone.
  closePosProductEditor(false);
  // Index 0 is a real line, hence the integer test instead of a truth test. A missing index, or
  // one past the end, gives null and so a new line: with two lines in the cart, 1 edits the second
  // and 2 adds.
  const line = Number.isInteger(preset.editIndex) ? (state.cart[preset.editIndex!] ?? null) : null;
  const { primary } = productNames(item);
  const label = `${tr(line ? 'Edit' : 'Customize')} ${primary}`;
  const panel = openEditorPanel(catalog, label, editorForm(startOf(item, choices, line, preset)));
  const editor: Editor = {
    panel,
    form: $<HTMLFormElement>('form', panel)!,
    item,
    choices,
    line,
    isCurrent: noteTicket(panel, line),
    priceOverride: line?.priceOverride ?? undefined,
    priceApprovalToken: line?.priceApprovalToken ?? undefined,
    saving: false,
    committed: false,
  };
  listen(editor);
  syncEditor(editor);
  // Tried in this order over the whole panel, so an enabled variant gets the focus even if a
  // select stands before it.
  const first = ['[data-variant]:enabled', 'select:enabled', '[data-step="1"]', '[data-part="add"]'];
  const target = first.map(selector => $(selector, panel)).find(Boolean);
  target?.focus({ preventScroll: true });
}

function startOf(item: Item, choices: ItemChoices, line: CartLine | null, preset: EditorPreset): EditorStart {
  const { options, variants } = choices;
  const optionId = preset.optionId ?? line?.option_id;
  // Without an id, a sole option is taken by itself; with two or more the cashier has to choose.
  const option = optionId ? rowById(options, optionId) : options.length === 1 ? options[0] : undefined;
  // A line being edited never counts as scanned, so none of its choices are locked.
  const scanned = !line && !!preset.scanned;
  return {
    item,
    choices,
    left: line ? itemOptions(item) : choices,
    line,
    scanned,
    option,
    optionLocked: scanned && !!preset.optionId && !!option,
    variants: preselectedVariants(variants, line, preset),
    variantsLocked: scanned && !!preset.variantId,
  };
}

function preselectedVariants(offered: Variant[], line: CartLine | null, { variantId }: EditorPreset): Variant[] {
  // A line whose list is missing or empty falls back on its single variant.
  const saved = line?.variant_ids?.length ? line.variant_ids : [line?.variant_id];
  // Compared as numbers, so '7' matches 7. An undefined id becomes NaN, which matches no numeric
  // id.
  const ids = (line ? saved : [variantId]).map(Number);
  const chosen = offered.filter(({ id }) => ids.includes(Number(id)));
  if (line) return chosen;
  const isOpen = ({ group_name }: Variant) =>
    !chosen.some(variant => (variant.group_name ?? '') === (group_name ?? ''));
  // Only a new line is filled up, and only in groups that the preset left open. If the preset
  // variant is in Size, a single choice in Size is skipped while one in Sugar is added.
  return [...chosen, ...singleChoiceVariants(offered).filter(isOpen)];
}

function listen(editor: Editor): void {
  const { panel, form } = editor;
  form.addEventListener('change', event => {
    if ((event.target as HTMLInputElement).name === 'price_scope') syncPricePanel(editor);
    else followForm(editor);
  });
  // The minimum must not be enforced at each keystroke: with a least quantity of 10, the 1 typed
  // on the way to 12 would at once become 10.
  form.addEventListener('input', () => showMeasure(editor));
  form.addEventListener('submit', event => {
    event.preventDefault();
    void add(editor);
  });
  form.addEventListener('click', event => {
    if (stepQuantity(form, event)) syncEditor(editor);
    // Clearing the box from code fires no change event, so the form is followed by hand.
    if (takesBack(event)) followForm(editor);
    if ((event.target as Element).closest('[data-editor-close]')) closePosProductEditor();
  });
  panel.addEventListener('keydown', event => {
    if (event.key !== 'Escape' || editor.saving) return;
    event.stopPropagation();
    closePosProductEditor();
  });
  bindPrices(editor);
}

function followForm(editor: Editor): void {
  syncEditor(editor);
  followChoices(editor);
}

/** What nobody has to choose can be given up again: by another press, not by the second one of a double tap. */
function takesBack(event: MouseEvent): boolean {
  // The class still tells the state from before this press, because syncEditor sets it on the
  // change event, which comes after the click. A first press on a choice therefore finds nothing
  // to take back.
  const choice = (event.target as Element).closest<HTMLElement>('[data-optional] .selected');
  const box = choice?.querySelector('input');
  // A press on the label's text arrives twice: from the text, then from the input that the browser
  // clicks for it. Acting on the first would let the second check the box again.
  if (!box || event.target !== box || isDoubleTap(event)) return false;
  box.checked = false;
  return true;
}

function bindPrices(editor: Editor): void {
  const toggle = part(editor, 'edit-price');
  if (!toggle) return;
  for (const price of editor.form.querySelectorAll<HTMLInputElement>('[data-price-scope] input')) acceptAmount(price);
  const isBusy = () => editor.saving || editor.committed;
  toggle.addEventListener('click', () => {
    if (isBusy()) return;
    if (isPricePanelOpen(editor)) closePricePanel(editor);
    else openPricePanel(editor);
  });
  part(editor, 'cancel-price').addEventListener('click', () => !editor.saving && closePricePanel(editor));
  part(editor, 'save-price').addEventListener('click', () => void savePriceDraft(editor));
}

async function add(editor: Editor): Promise<void> {
  if (editor.saving || editor.committed) return;
  // savePriceDraft commits the line itself, so nothing may be committed here after it.
  if (isPricePanelOpen(editor)) await savePriceDraft(editor);
  else if (validateDraft(editor)) commitDraftLine(editor, buildDraftLine(editor));
}
