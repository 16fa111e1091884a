/*
 * Gives the category editor its notes, its link between the subcategory toggle and the parent
 * field, and its delete action. Binding passes the form, the permissions and deleteCategory on to
 * a catalog editor found on the global object, and skips that where none is loaded.
 */
import { html, raw } from '../../../../shared/page/html';
import { fieldIn } from '../../../../shared/screen/fields';
import { closeModal, noteDialog } from '../../../../shell/dialogs/dialogs';
import { route } from '../../../../shell/navigation/router';
import { can } from '../../../../shell/permissions';
import { save } from '../../../../shell/request/save';
import { tr } from '../../../../shell/texts/language';
import { recordAddress } from '../record-requests';
import type { RecordSteps } from '../record-steps';

const PRINTED_ONCE_CHOSEN =
  'If a kitchen printer prints only certain categories, choose this one in its print plan, too. Otherwise its items are not printed.';

export const categorySteps: RecordSteps = {
  lists: ['categories'],
  sections: ({ record }) =>
    html`<p class="quiet">${tr('A category that is off has no button in the menu. Its items stay on sale.')}</p>
      ${raw(record.id === undefined && html`<p class="quiet">${tr(PRINTED_ONCE_CHOSEN)}</p>`)}`,
  bind(form, { record }) {
    const isBelow = form.querySelector<HTMLInputElement>('#category-subcategory-toggle')!;
    const parent = fieldIn(form, 'parent_category_id');
    isBelow.addEventListener('change', () => {
      // The parent is compulsory only while the toggle is ticked; unticking empties it too, so no
      // earlier choice stays in the field.
      parent.required = isBelow.checked;
      if (!isBelow.checked) parent.value = '';
    });
    globalThis.NalvoCategoryCatalog?.mountEditor(form, {
      record,
      tr,
      canUpdate: can('categories', 'update'),
      canDelete: can('categories', 'delete'),
      onDelete: deleteCategory,
    });
  },
};

async function deleteCategory(id: number): Promise<void> {
  // On a slow line, somebody may have gone on to the next one.
  const isOpen = noteDialog();
  await save(recordAddress('categories', id), { method: 'DELETE', done: tr('Record deleted.') });
  // Asked after the save, so a dialog opened meanwhile stays. A rejected save throws above, and
  // then neither the closing nor the route call runs.
  if (isOpen()) closeModal(true);
  void route(true);
}
