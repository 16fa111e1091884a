import { menuAccessOf } from '../../../shared/catalog/menu-access';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { framework } from '../../../subsystems';
import type { Item } from '../catalog-records';
import { itemBody } from './item-body';
import { changesSince, itemRelationshipDraft } from './item-draft';
import type { ItemEdit } from './item-edit';
import type { ItemList } from './item-lists';
import { saveOptions, settleOptions } from './save-options';
import { savePictures } from './save-pictures';
import { saveVariants, settleVariants } from './save-variants';

/** Saves the item, then what has changed of all that belongs to it. The next press goes on where this one stopped. */
export async function saveItem(form: HTMLFormElement, edit: ItemEdit, send: () => Promise<unknown>): Promise<void> {
  // The form's controls are off as soon as this waits.
  const { is_for_sale, company_id, sale_start_time: start, sale_end_time: end } = itemBody(form, edit.record);
  if (start && end && Number(end) <= Number(start)) throw new Error('Sale end must be later than sale start.');
  const hasRelations = Object.values(changesSince(edit.baseline, itemRelationshipDraft(form))).some(Boolean);
  if (edit.id === null) edit.isHeld = hasRelations && is_for_sale === true;
  edit.isHalfSaved = true;
  const sending = send();
  await framework.savingForm(form, async () => {
    await sending;
    await saveItemCatalogRelationships(form, edit);
    if (edit.isHeld) {
      const body = JSON.stringify({ is_for_sale, company_id });
      await api(framework.recordAddress('items', edit.id), { method: 'PATCH', body });
      edit.isHeld = false;
    }
    await savePictures(form, edit);
    edit.isHalfSaved = false;
  });
}

/** What sends the item itself. One that is held stays off sale. */
export function itemSender(form: HTMLFormElement, edit: ItemEdit): () => Promise<unknown> {
  return framework.savingRecord(form, edit, {
    read: form => ({ ...itemBody(form, edit.record), ...(edit.isHeld && { is_for_sale: false }) }),
    wordsOf: (row: Partial<Item>) => ({
      menu_access: menuAccessOf(row),
      // The service may write blanks into the list.
      labels_json: row.labels_json?.replace(/",\s+"/g, '","'),
    }),
    groups: ['menu_access'],
  });
}

async function saveItemCatalogRelationships(form: HTMLFormElement, edit: ItemEdit): Promise<void> {
  await settleOptions(edit);
  await settleVariants(form, edit);
  const current = itemRelationshipDraft(form);
  const changes = changesSince(edit.baseline, current);
  const replace = async (part: ItemList) => {
    if (!changes[part]) return;
    // What gets no answer may be stored, and is sent again in any case.
    edit.baseline[part] = '';
    await edit.lists[part](form);
    edit.baseline[part] = current[part];
  };
  if (can('ingredients')) await replace('recipe');
  await replace('toppings');
  if (changes.options) await saveOptions(form, edit);
  if (changes.variants) await saveVariants(form, edit);
  await replace('fees');
  await replace('schedules');
}
