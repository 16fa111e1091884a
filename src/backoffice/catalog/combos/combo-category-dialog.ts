/*
 * Opens a dialog in which a combo's group is named, given its rule of choice, or deleted. It works
 * directly on the model's groups: a valid submit or a confirmed deletion changes the array, closes
 * the layer and then tells the caller through `done`. A dialog that is merely closed changes
 * nothing. The caller has to redraw, as the rows on the page still show the old groups.
 */
import { html, raw } from '../../../shared/page/html';
import { bindFields, fieldIn, selectField, showFieldError, textField } from '../../../shared/screen/fields';
import { wrongField } from '../../../shared/screen/form-dialog';
import { openDialogLayer } from '../../../shared/screen/layer';
import { dialogRoot } from '../../../shared/screen/leaving';
import { type ComboModel, type GroupMode, isNameFree, newGroup } from './combo-model';

/**
 * The order of the keys is the order of the choices in the select. The texts are English and go
 * through tr where they are shown.
 */
const MODES: Readonly<Record<GroupMode, { label: string; hint: string }>> = {
  quantity: {
    label: 'Quantity conditions must be met',
    hint: 'Customers must select this many items from the category.',
  },
  optional: { label: 'Optional', hint: 'Optional' },
  range: { label: 'Choose 1 up to the limit', hint: 'Customers may choose from 1 item up to this limit.' },
  required: { label: 'Required Item', hint: 'Every item in this category is included automatically.' },
};
const FORM = 'combo-category';

/** Names a group and says how customers pick from it. `done` gets its place; null once it is deleted. */
export function openCategoryDialog(
  { groups, tr }: ComboModel,
  place: number | null,
  done: (place: number | null) => void,
): void {
  // A new group stays outside the array until it is saved, so giving up leaves no empty group
  // behind.
  const group = place === null ? newGroup() : groups[place]!;
  const isNew = place === null;
  const layer = openDialogLayer({
    host: dialogRoot(),
    tr,
    title: tr('Custom Category'),
    overForm: true,
    isForm: true,
    focus: '[name="group_name"]',
    body: html`<form id="${FORM}" class="form" novalidate>
      ${raw([
        textField({
          name: 'group_name',
          label: tr('Category name'),
          value: group.name,
          required: true,
          isName: true,
          more: html`maxlength="80"`,
        }),
        textField({
          name: 'group_name_zh',
          label: tr('Bilingual name'),
          value: group.name_zh,
          isName: true,
          more: html`maxlength="120"`,
        }),
        selectField(
          {
            name: 'group_mode',
            label: tr('Commodity consumption pattern'),
            value: MODES[group.mode] ? group.mode : 'quantity',
          },
          Object.entries(MODES).map(([value, { label }]) => ({ value, label: tr(label) })),
        ),
        textField(
          {
            name: 'required_quantity',
            label: tr('Customer selects'),
            value: group.count,
            required: true,
            more: html`min="1" max="100" step="1" inputmode="numeric"`,
          },
          'number',
        ),
      ])}
      <p class="quiet" data-mode-hint></p>
    </form>`,
    footer: html`${raw(!isNew && html`<button type="button" class="button danger" data-category-delete>${tr('Delete category')}</button>`)}
      <button type="submit" form="${FORM}" class="button primary">${tr(isNew ? 'Save and Add Item' : 'Save')}</button>`,
  });
  const form = layer.root.querySelector('form')!;
  const mode = () => fieldIn(form, 'group_mode').value as GroupMode;
  const count = fieldIn(form, 'required_quantity');
  // In "required" mode the count is hidden and disabled, which also bars it from the browser's own
  // validation.
  const followMode = () => {
    const isCounted = mode() !== 'required';
    count.disabled = !isCounted;
    count.closest<HTMLElement>('.labelled-field')!.hidden = !isCounted;
    form.querySelector('[data-mode-hint]')!.textContent = tr(MODES[mode()].hint);
  };
  bindFields(form);
  form.addEventListener('change', followMode);
  // No change event fires on opening, so the first state is set by hand.
  followMode();

  form.addEventListener('submit', event => {
    event.preventDefault();
    const name = fieldIn(form, 'group_name').value.trim();
    // The group itself is left out of the comparison; otherwise saving it under an unchanged name
    // would clash with itself.
    const taken = !isNameFree(
      name,
      groups.filter(other => other !== group),
    ) && {
      field: 'group_name',
      message: tr('Each custom category needs a unique group name.'),
    };
    // Complaints about single fields come first, the clash of names only when there are none.
    const wrong = wrongField(form, tr) ?? taken;
    if (wrong) {
      showFieldError(fieldIn(form, wrong.field), wrong.message);
      return;
    }
    // Changed in place rather than replaced, so the entries stay and indexOf still finds the
    // group. A required group stores 1, whatever the hidden field holds.
    Object.assign(group, {
      name,
      name_zh: fieldIn(form, 'group_name_zh').value.trim(),
      mode: mode(),
      count: mode() === 'required' ? 1 : Number(count.value),
    });
    if (isNew) groups.push(group);
    layer.close();
    // A new group stands last: with two before it, `done` gets 2. The layer is closed first
    // because `done` may open the library.
    done(groups.indexOf(group));
  });
  layer.root.querySelector('[data-category-delete]')?.addEventListener('click', () => {
    // An empty group goes without a question.
    if (group.entries.length && !confirm(tr('Delete this category and its included items?'))) return;
    // Later groups move up by one place, so keys drawn before this no longer fit.
    groups.splice(groups.indexOf(group), 1);
    layer.close();
    done(null);
  });
}
