/*
 * Shows one ingredient in a drawer, to be added, changed, deleted or only looked at. The
 * ingredients are read afresh before the form is built, and the rights then decide between a form
 * that saves and a disabled one. The chosen picture lives in a small object that the field, the
 * saving and the closing share, since it is sent apart from the rest. Saving sends the record
 * first and the picture afterwards, because the picture's address needs the record's id.
 */
import { Pencil } from 'lucide';
import { isOff } from '../../../shared/flags';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { quantity } from '../../../shared/quantity';
import type { Ingredient } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import {
  amountIn,
  decimalField,
  fieldIn,
  moneyField,
  selectField,
  switchField,
  textField,
} from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import { type Deletion, deletion, discarding } from './deletion';
import { PATH, type Workspace } from './workspace';

/**
 * 8 × 1024 × 1024 = 8,388,608 bytes; a file of exactly this size is still taken.
 */
const LARGEST_PICTURE = 8 * 1024 * 1024;

/** Opens an ingredient, or the form for a new one. */
export async function openIngredient(workspace: Workspace, id?: number | null): Promise<void> {
  const { page } = workspace;
  const isStillHere = page.noteOpening();
  // The list must be fresh before the search below, or an ingredient deleted elsewhere would still
  // open.
  await workspace.read(true);
  if (!isStillHere()) return;
  const { tr, can } = page;
  const stored = workspace.ingredients.find(ingredient => ingredient.id === id);
  // Only an id that was asked for can be missing; without an id, nothing found simply means a new
  // ingredient.
  if (id && !stored) throw new Error(tr('This ingredient was deleted.'));
  const mayWrite = can('ingredients', stored ? 'update' : 'create');
  const body = ingredientFields(workspace, stored, mayWrite);
  const removal = removalOf(workspace, stored, mayWrite);
  const aside = removal?.button(tr(stored ? 'Delete ingredient' : 'Discard ingredient'));
  // Somebody may be allowed to delete but not to change. The button therefore stands in the
  // footer, outside the disabled fieldset, which would disable it too.
  if (!mayWrite) {
    page.modal({
      title: tr('Ingredient'),
      drawer: true,
      trackChanges: false,
      body: html`<form id="dialog-form" class="form"><fieldset class="plain-fieldset" disabled>${raw(body)}</fieldset></form>`,
      ...(aside && { footer: html`<p class="form-failure" role="alert" hidden></p>${raw(aside)}` }),
    });
    if (removal) removal.bind(document.getElementById('dialog-form') as HTMLFormElement);
    return;
  }
  // Changed in place, never replaced: `bindPicture` fills it, `saving` reads the file when it
  // sends, and closing releases the address.
  const picture = { file: null as File | null, address: '' };
  formDialog(page, {
    title: tr('Ingredient'),
    drawer: true,
    cancel: false,
    ...(aside && { aside }),
    body,
    bind(form) {
      if (removal) removal.bind(form);
      bindPicture(workspace, form, picture);
      bindAmounts(workspace, form, stored);
    },
    submit: tr('Save'),
    saver: form => saving(workspace, stored, picture, form),
    saved: () => void workspace.written(tr('Ingredient saved.')),
    // An object address keeps the file in memory until it is released. The empty address, when no
    // picture was chosen, does no harm.
    onClose: () => URL.revokeObjectURL(picture.address),
  });
}

/**
 * A new ingredient can be discarded by whoever may write it; a stored one needs the right to
 * delete, whatever the right to update. The question names what would be lost: the name and,
 * unless the stock is 0, the stock with its unit.
 */
function removalOf(workspace: Workspace, stored: Ingredient | undefined, mayWrite: boolean): Deletion | undefined {
  if (!stored) return mayWrite ? discarding(workspace) : undefined;
  if (!workspace.page.can('ingredients', 'delete')) return undefined;
  const { id, name, stock_quantity, symbol } = stored;
  const stock = Number(stock_quantity) ? `${workspace.page.stockNumber(stock_quantity)} ${symbol ?? ''}`.trim() : '';
  const hit = [name, stock].filter(Boolean).join(' · ');
  return deletion(workspace, `/api/resources/ingredients/${id}`, 'Delete this ingredient?', hit);
}

function ingredientFields(
  { page, categories, units }: Workspace,
  stored: Ingredient | undefined,
  mayWrite: boolean,
): Markup {
  const { tr, can, stockNumber } = page;
  const { name, sku, category_id, unit_id, cost_per_unit = 0, image_url, low_stock_threshold } = stored ?? {};
  // Categories that are switched off are not offered, except the one this ingredient already has;
  // without it the form would show and save another.
  const offered = categories.filter(({ id, active }) => !isOff(active) || id === category_id);
  const warns = !!stored?.inventory_warning_enabled;
  const named = (label: string) => ({ label: tr(label), placeholder: tr(label) });
  // The unit of a stored ingredient is fixed and its initial quantity locked until the pencil is
  // pressed. The picture also needs the right to update items. The `data-` marks are what the
  // binding functions below look for.
  return html`<label class="picture-box" aria-label="${tr('Ingredient picture')}">
      <span data-picture>${raw(image_url ? html`<img src="${image_url}" alt="">` : html`+`)}</span>
      <input type="file" class="unseen" name="picture" accept="image/jpeg,image/png,image/webp" aria-label="${tr('Ingredient picture')}"${!(mayWrite && can('items', 'update')) && ' disabled'}>
    </label>
    ${raw(textField({ ...named('Ingredient Name'), name: 'name', value: name, required: true, isName: true, more: html`maxlength="200"` }))}
    ${raw(textField({ ...named('Ingredient Code'), name: 'sku', value: sku, isName: true }))}
    <div class="field-pair">
      ${raw(selectField({ name: 'category_id', label: tr('Ingredient Category'), value: category_id }, [{ value: '', label: tr('Ingredient Category') }, ...offered.map(category => ({ value: category.id, label: category.name, isName: true }))], tr('Uncategorised')))}
      ${raw(selectField({ name: 'unit_id', label: tr('Unit'), value: unit_id, required: true, disabled: !!stored }, [{ value: '', label: tr('Unit') }, ...units.map(unit => ({ value: unit.id, label: `${unit.name} (${unit.symbol})`, isName: true }))]))}
    </div>
    ${raw(!units.length && html`<p class="note">${tr('There are no units yet, such as gram or litre.')} ${raw(can('units', 'create') && html`<a href="#classic/ingredient-units">${tr('Add units')}</a>`)}</p>`)}
    ${raw(moneyField({ name: 'cost_per_unit', label: tr('Cost'), placeholder: '0', value: cost_per_unit, required: true }))}
    <div class="amount-line">
      ${raw(decimalField({ name: 'initial_quantity', label: tr('Initial Inventory'), value: initialOf(stored), required: true, more: html`${!!stored && 'readonly'}` }))}
      ${raw(!!stored && mayWrite && html`<button type="button" class="button icon-only" data-adjust-initial aria-label="${tr('Adjust Initial Inventory')}" title="${tr('Adjust Initial Inventory')}">${raw(icon(Pencil))}</button>`)}
    </div>
    <p class="switch-line"><strong>${tr('Remaining Inventory')}</strong><output data-remaining>${stockNumber(stored?.stock_quantity)}</output></p>
    ${raw(switchField({ name: 'inventory_warning_enabled', label: tr('Inventory Warning'), on: warns }))}
    <div data-threshold${!warns && ' hidden'}>
      ${raw(decimalField({ name: 'low_stock_threshold', label: tr('Inventory Warning quantity'), value: low_stock_threshold ?? 0, required: true, min: 0 }))}
    </div>`;
}

/**
 * Falls back to the present stock and then to 0 when no initial quantity was recorded; a recorded
 * 0 stays 0.
 */
function initialOf(stored: Ingredient | undefined): number {
  return Number(stored?.initial_quantity ?? stored?.stock_quantity ?? 0);
}

function bindPicture(
  { page }: Workspace,
  form: HTMLFormElement,
  picture: { file: File | null; address: string },
): void {
  const field = fieldIn(form, 'picture');
  field.addEventListener('change', () => {
    const file = field.files?.[0];
    // Closing the file chooser without a file leaves the earlier picture chosen.
    if (!file) return;
    if (file.size > LARGEST_PICTURE) {
      // Emptying the field lets the same file be chosen again and still count as a change. The
      // earlier picture, if there was one, stays in the preview and will be sent.
      field.value = '';
      page.toast(page.tr('Choose an image under 8 MB.'), 'error');
      return;
    }
    // The former preview's address is released before it is overwritten, as nothing would know it
    // afterwards.
    URL.revokeObjectURL(picture.address);
    Object.assign(picture, { file, address: URL.createObjectURL(file) });
    draw(form.querySelector('[data-picture]')!, html`<img src="${picture.address}" alt="">`);
  });
}

function bindAmounts({ page }: Workspace, form: HTMLFormElement, stored: Ingredient | undefined): void {
  const initial = fieldIn(form, 'initial_quantity');
  // A new ingredient has no pencil; its field is open from the start.
  form.querySelector('[data-adjust-initial]')?.addEventListener('click', () => {
    initial.readOnly = false;
    initial.focus();
  });
  initial.addEventListener('input', () => {
    const difference = Number(amountIn(initial)) - Number(stored?.initial_quantity ?? 0);
    // "12," is on the way to a number.
    if (Number.isNaN(difference)) return;
    form.querySelector('[data-remaining]')!.textContent = page.stockNumber(
      quantity(Number(stored?.stock_quantity ?? 0) + difference),
    );
  });
  const warning = fieldIn(form, 'inventory_warning_enabled');
  // The threshold is only hidden, not emptied, so its quantity is still sent when the warning is
  // off and is there again when it is switched on.
  warning.addEventListener('change', () => {
    form.querySelector<HTMLElement>('[data-threshold]')!.hidden = !warning.checked;
  });
}

/** Saves the ingredient, then its picture. */
function saving(
  workspace: Workspace,
  stored: Ingredient | undefined,
  picture: { file: File | null },
  form: HTMLFormElement,
): () => Promise<void> {
  const { api, tr, toast, state } = workspace.page;
  // The saver gets the row as it was opened, the ingredients known by then and a way to read them
  // again. What it sends comes from `read`, which looks at the form when it is called.
  const save = recordSaver<Ingredient, SentTo<'POST /api/ingredient-workspace/ingredients'>>(form, {
    stored,
    known: workspace.ingredients,
    url: `${PATH}/ingredients`,
    send: sendBy(api),
    async list() {
      await workspace.read(true);
      return workspace.ingredients;
    },
    // Puts a stored row in the terms of the form, where a missing initial quantity already shows
    // its fallback.
    wordsOf: row => ({ ...row, initial_quantity: initialOf(row) }),
    read(form) {
      const text = (name: string) => fieldIn(form, name).value;
      const amount = (name: string) => Number(amountIn(fieldIn(form, name)));
      // A stored ingredient keeps its unit whatever the disabled field says. "No category" is an
      // empty value in the form and is sent as null.
      return {
        store_id: state.storeId,
        name: text('name').trim(),
        sku: text('sku').trim(),
        category_id: text('category_id') || null,
        unit_id: Number(stored?.unit_id ?? text('unit_id')),
        cost_per_unit: amount('cost_per_unit'),
        initial_quantity: amount('initial_quantity'),
        inventory_warning_enabled: fieldIn(form, 'inventory_warning_enabled').checked,
        low_stock_threshold: amount('low_stock_threshold'),
      };
    },
  });
  // When the record fails to save, the error goes on to the dialog and no picture is sent. When
  // only the picture fails, the ingredient is already stored, so that failure becomes a notice and
  // the saving still counts as done.
  return async () => {
    const { id } = await save();
    if (!picture.file) return;
    const upload = new FormData();
    upload.set('image', picture.file);
    upload.set('replace', 'true');
    await api(`/api/media/ingredient/${id}`, { method: 'POST', body: upload }).catch((failure: Error) =>
      toast(`${tr('Ingredient saved. Picture upload failed:')} ${tr(failure.message)}`, 'error'),
    );
  };
}
