/*
 * Draws the form fields that need more than a plain input: category parents, topping categories,
 * pictures and taxes. The drawing functions take a DrawnField and return markup without touching
 * the page. Only bindPicture works on a form that is there already, so it has to run after the
 * form is drawn. It finds its parts by the input's name and two data attributes, which must stay
 * the same in pictureField.
 */
import { itemInitials } from '../../../shared/catalog/item-names';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { decimalInput, selectField, switchField, switchPanel } from '../../../shared/screen/fields';
import { can } from '../../../shell/permissions';
import { tr } from '../../../shell/texts/language';
import { registerCatalog } from '../../../subsystems';
import type { ToppingCategory } from '../../catalog/catalog-records';
import type { DrawnField } from './form-fields';
import { lostName, treeChoices } from './record-choice-field';

/** Puts a category below another one: never below itself. */
export function parentCategoryField(field: DrawnField): Markup {
  const { name, value, record, rows } = field;
  // A missing value, 0 or text that isn't a number means no parent: the switch starts off, and the
  // select is empty and not required. A value of 7 turns it on with 7 chosen.
  const on = Number(value) > 0;
  // The empty choice comes first, so a required select doesn't pass the browser's check until a
  // parent is picked.
  const choices = [{ value: '', label: tr('Select parent category…') }, ...treeChoices(rows('categories'), record.id)];
  return switchPanel(
    {
      id: 'category-subcategory-toggle',
      panelId: 'category-parent-field',
      label: tr('Sub-category'),
      hint: tr('Nest this category under another category.'),
      on,
      tr,
    },
    selectField(
      {
        name,
        label: tr('Parent category'),
        value: on ? value : '',
        required: on,
        hint: tr('Items in this sub-category also appear when its parent is selected.'),
        more: html`id="category-parent-select"`,
      },
      choices,
      lostName(field),
    ),
  );
}

/** The category of a topping, or the one above a topping category. */
export function toppingCategoryField({ name, value, record, rows }: DrawnField): Markup {
  // The same markup serves two forms; the name tells them apart. "parent_category_id" asks for the
  // category above, "category_id" for the topping's own. The tree helpers and the permission are
  // handed over with the rows.
  const field = globalThis.NalvoToppingCategories?.markup({
    name,
    value,
    record,
    tr,
    categories: rows('topping-categories') as readonly ToppingCategory[],
    tree: registerCatalog.categoryTreeRows,
    branch: registerCatalog.categoryBranchIds,
    canCreate: can('toppings', 'create'),
    parent: name === 'parent_category_id',
  });
  // While the script isn't loaded, the field is left out and the rest of the form can still be
  // drawn.
  return field ?? html``;
}

export const PICTURE_TYPES = 'image/png,image/jpeg,image/webp,image/gif';

/** A picture to upload. Labels that speak of five take several. */
export function pictureField({ name, label, record }: DrawnField): Markup {
  // The wording of the label decides: "Pictures · maximum 5, compressed to 200 KB" takes several,
  // "Picture" takes one. A label that is reworded without "maximum 5" loses the choice of several.
  const many = /maximum 5/i.test(label);
  const title = record.name || label;
  // Without an address the thumbnail shows initials, taken from the word "Picture" when the record
  // has no name yet.
  const url = record['image_url'] as string | undefined;
  return html`<div class="labelled-field">
    <span>${label}</span>
    <label class="picture-choice">
      <span class="thumb" data-resource-image-preview>${raw(
        url
          ? html`<img src="${url}" alt="${title}">`
          : html`<b data-no-translate>${itemInitials(record.name || 'Picture')}</b>`,
      )}</span>
      <span data-picture-names${!url && ' class=quiet'}>${!url && tr('No picture selected')}</span>
      <span class="button">${tr('Choose')}</span>
      <input type="file" name="${name}" accept="${PICTURE_TYPES}" aria-label="${label}"${many && ' multiple'}>
    </label>
    <small>${tr(
      many
        ? 'Choose up to 5 pictures. Each picture is converted to WebP and compressed below 200 KB.'
        : 'Choose one picture. It is converted to WebP and compressed below 200 KB.',
    )}</small>
  </div>`;
}

/** Shows what was chosen in place of the record's picture. */
export function bindPicture(form: HTMLFormElement): void {
  const input = form.querySelector<HTMLInputElement>('[name="_image"]');
  if (!input) return;
  let address = '';
  input.addEventListener('change', () => {
    // An object address keeps its file in memory until it is revoked, so the one from the choice
    // before is given back first.
    URL.revokeObjectURL(address);
    const pictures = [...(input.files ?? [])];
    const [picture] = pictures;
    // When the choice comes back empty, the preview and the names stay as they are.
    if (!picture) return;
    address = URL.createObjectURL(picture);
    // Only the first picture is previewed; the names of all of them are listed beside it.
    draw(form.querySelector('[data-resource-image-preview]')!, html`<img src="${address}" alt="">`);
    form.querySelector('[data-picture-names]')!.textContent = pictures.map(({ name }) => name).join(', ');
  });
}

/** A tax is a fee whose kind is settled. */
export function taxFields({ record }: DrawnField): Markup {
  const isNew = record.id === undefined;
  // A new tax starts enabled. For a tax that is switched off, the "Availability" part below is
  // drawn open, so that the switch is seen at once.
  const enabled = isNew || !!record['enabled'];
  return html`<label class="labelled-field"><span class="required">${tr('Name')}</span><span class="field"><input name="name" value="${record.name}" maxlength="120" placeholder="${tr('Name')}" required autocomplete="off"></span></label>
    <label class="labelled-field"><span class="required">${tr('Tax percentage')}</span><span class="field percent"><input ${raw(decimalInput(record['value'] as number, 'fraction'))} name="value" min="0" max="100" step="0.01" placeholder="0-100" required><span class="unit">%</span></span></label>
    ${raw(
      switchField({
        name: 'is_global',
        label: tr('Global tax'),
        on: !!record['is_global'],
        hint: tr(
          'Apply this tax automatically to every taxable item. Turn it off to assign the tax only to selected items or combos.',
        ),
      }),
    )}
    <input type="hidden" name="fee_type" value="tax">
    <input type="hidden" name="calculation" value="percentage">
    <input type="hidden" name="apply_scope" value="${(record['apply_scope'] as string) ?? 'taxable_items'}">
    <details class="form-more"${!enabled && ' open'}><summary>${tr('Availability')}</summary>${raw(
      switchField({ name: 'enabled', label: tr('Enabled'), on: enabled }),
    )}</details>`;
}
