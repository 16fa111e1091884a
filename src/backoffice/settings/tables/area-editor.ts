/*
 * Opens the dialog that names an area of the outlet, renames it or deletes it. The list of areas
 * is loaded first, because the id is looked up in it and the saver is given it for comparison. An
 * existing area may also offer a way to its menu restrictions, which open in another form in place
 * of this one. What the dialog needs from outside, such as requests, rights and messages, comes in
 * through page.
 */
import { html, raw } from '../../../shared/page/html';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { fieldIn, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { leaveChanges } from '../../../shared/screen/leaving';
import { recordSaver, sendBy } from '../../../shared/screen/record-saver';
import type { TablesPage } from '../../framework/store-operations';

const ADDRESS = '/api/resources/table-groups';

/** Names a part of the outlet; without an id, a new one. */
export async function openArea(page: TablesPage, id?: number | null): Promise<void> {
  const { api, resource, can, tr, toast, storeId, onSaved, openAdvancedArea } = page;
  // A page may leave noteOpening out; its dialog then opens however long the areas take to load.
  const isCurrent = page.noteOpening?.() ?? (() => true);
  const areas = await resource('table-groups');
  if (!isCurrent()) return;
  const area = areas.find(row => row.id === id);
  // An id that isn't in the list is an error, while null, undefined or 0 means a new area and
  // leaves area undefined.
  if (id && !area) throw new Error(tr('Area not found.'));
  // Without the right to change or create, nothing opens and no message appears.
  if (!can('tables', id ? 'update' : 'create')) return;
  const menu = html`<details class="form-part"><summary>${tr('Menu settings')}</summary>
    <button type="button" class="button" data-area-menu>${tr('Edit area menu restrictions')}</button></details>`;
  const form = formDialog(page, {
    title: tr(id ? 'Edit area' : 'Add area'),
    body: html`${raw(textField({ name: 'name', label: tr('Area name'), value: area?.name ?? '', required: true, isName: true, placeholder: tr('Area name'), more: html`maxlength="120" autofocus` }))}${raw(!!id && !!openAdvancedArea && menu)}`,
    deletion: !!id &&
      can('tables', 'delete') && {
        label: tr('Delete area'),
        question: { title: tr('Delete this area?'), text: tr('Its tables will move to No area.') },
        send: () => api(`${ADDRESS}/${id}`, { method: 'DELETE' }),
        deleted: onSaved,
      },
    submit: tr('Save'),
    busy: tr('Saving…'),
    // For a new area stored is undefined. The saver gets the list loaded at opening as known, and
    // list as the means to fetch the present one from the server.
    saver: form =>
      recordSaver(form, {
        stored: area,
        known: areas,
        url: ADDRESS,
        send: sendBy(api),
        // Only the name is typed; spaces around it are cut, so " Terrace " is sent as "Terrace".
        read: (typed): SentTo<'POST /api/resources/table-groups'> => ({
          name: fieldIn(typed, 'name').value.trim(),
          store_id: storeId,
        }),
        // The page's own `resource` may answer from its cache.
        list: async () =>
          (await api<ReplyTo<'GET /api/resources/table-groups'>>(`${ADDRESS}?store_id=${storeId}`)).data,
      }),
    showAnew: onSaved,
    saved() {
      toast(tr('Area saved.'));
      onSaved();
    },
  });
  // The id is certain here, because the button that leads to this exists only when both the id and
  // openAdvancedArea are given.
  const openMenu = () => void openAdvancedArea(id!).catch((failure: Error) => toast(failure.message, 'error'));
  // The button is missing for a new area, hence the optional call.
  form.querySelector('[data-area-menu]')?.addEventListener('click', () => {
    // The other form takes this one's place, and what was typed with it.
    leaveChanges(form.closest('.modal-backdrop') ?? form, tr, openMenu);
  });
}
