/*
 * Opens two small forms of the ingredient library: one sets the same quantity for all ticked
 * ingredients, the other adds, renames or deletes a category. Both hand their saving to the shared
 * form dialog and end in workspace.written, which redraws the list. The bulk form sends one
 * request for all ids, while the category form goes through the shared record saver.
 */
import { html, raw } from '../../../shared/page/html';
import type { IngredientCategory } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { amountIn, decimalField, fieldIn, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import { deletion } from './deletion';
import { send, type Workspace } from './workspace';

const CATEGORIES = '/api/resources/ingredient-categories';

/**
 * The keys are also what the buttons carry and what is sent as kind, so they can't be renamed here
 * alone. Only the warning has a lower limit.
 */
const ADJUSTMENTS = {
  warning: { title: 'Adjust Warning', label: 'Inventory Warning', min: 0 },
  initial: { title: 'Adjust Initial', label: 'Initial Inventory' },
} as const;

/** Gives all ticked ingredients the same warning quantity or initial inventory. */
export function openBulkAdjustment(
  workspace: Workspace,
  kind: keyof typeof ADJUSTMENTS,
  ticked: ReadonlySet<number | string>,
): void {
  const { tr, toast, state } = workspace.page;
  // With nothing ticked there is just a message and no form.
  if (!ticked.size) {
    toast(tr('Please tick the ingredients.'), 'error');
    return;
  }
  // What remains after title and label goes to the number field: { min: 0 } for the warning,
  // nothing for the initial inventory.
  const { title, label, ...bounds } = ADJUSTMENTS[kind];
  // A search or a category may hide some of them.
  const names = workspace.ingredients.filter(({ id }) => ticked.has(id)).map(({ name }) => name);
  formDialog(workspace.page, {
    title: tr(title),
    body: html`<p class="quiet">${ticked.size} ${tr('ingredient(s) selected')}: <span data-no-translate>${names.join(', ')}</span></p>
      ${raw(decimalField({ name: 'value', label: tr(label), value: 0, required: true, ...bounds }))}`,
    cancel: false,
    submit: tr('Save'),
    // The ids are taken from the set when the form is saved and turned into numbers, so ticks of
    // '7' and 9 are sent as [7, 9].
    save: form =>
      send(workspace, '/bulk', {
        store_id: state.storeId,
        ids: [...ticked].map(Number),
        kind,
        value: Number(amountIn(fieldIn(form, 'value'))),
      } satisfies SentTo<'POST /api/ingredient-workspace/bulk'>),
    saved: () => void workspace.written(tr('Inventory adjusted.')),
  });
}

/**
 * Without a category the form starts empty and adds one; with a category it shows the stored name
 * and changes that one.
 */
export function openCategory(workspace: Workspace, category?: IngredientCategory): void {
  const { tr, api, resource, can, state } = workspace.page;
  const label = tr('Ingredient Category');
  // Becomes undefined or false when a new category is added or the person may not delete.
  // Spreading that below adds nothing, so the button and its handler come and go together.
  const removal =
    category &&
    can('ingredients', 'delete') &&
    deletion(workspace, `${CATEGORIES}/${category.id}`, 'Delete this ingredient category?');
  formDialog(workspace.page, {
    title: label,
    body: textField({
      name: 'name',
      label,
      placeholder: label,
      value: category?.name ?? '',
      required: true,
      isName: true,
      more: html`maxlength="120"`,
    }),
    cancel: false,
    ...(removal && { aside: removal.button(tr('Delete')), bind: removal.bind }),
    submit: tr('Save'),
    saver: form =>
      recordSaver(form, {
        stored: category,
        known: workspace.categories,
        url: CATEGORIES,
        send: sendBy(api),
        // The second argument forces a fresh read, as the list held by the workspace may be older
        // than the form.
        list: () => resource('ingredient-categories', true),
        // Spaces around the name are cut off before it is sent.
        read: (form): SentTo<'POST /api/resources/ingredient-categories'> => ({
          store_id: state.storeId,
          name: fieldIn(form, 'name').value.trim(),
        }),
      }),
    saved: () => void workspace.written(),
  });
}
