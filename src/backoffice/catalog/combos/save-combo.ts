import { menuAccessOf } from '../../../shared/catalog/menu-access';
import type { Combo, ComboItem, MenuAccess } from '../../../shared/records';
import type { SentTo } from '../../../shared/requests/service';
import { amountIn, fieldIn } from '../../../shared/screen/fields';
import { listSaver } from '../../../shared/screen/list-saver';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { tr } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';
import type { SentRecord } from '../../framework';
import { chosenFeeIds } from '../catalog-fee-section';
import type { Fee } from '../catalog-records';
import { dataOf } from '../item-relations';
import { type PicturesEdit, savePictures } from '../item-save/save-pictures';

/** A combo while its dialog is open. */
export interface ComboEdit extends SentRecord, PicturesEdit {
  id: number | null;
  readonly record: Partial<Combo> & { items: ComboItem[] };
  /** The ids of its fees as the form had them when they were last known to be saved. */
  fees: string | null;
  /** Something was sent, and not all that belongs to the combo is known to be saved. */
  isHalfSaved: boolean;
}

/** What sends the combo itself with its contents. */
export function comboSender(form: HTMLFormElement, edit: ComboEdit): () => Promise<unknown> {
  return framework.savingRecord(form, edit, {
    read: comboBody,
    toMake: { auto_generate_sku: true },
    wordsOf: (row: Partial<Combo> & { items?: ComboItem[] }) => ({
      menu_access: rulesAsSent(menuAccessOf(row)),
      items: row.items?.map(partAsSent),
    }),
    readParts: async id => ({ items: await dataOf<'GET /api/combos/{id}/items'>(`/api/combos/${id}/items`) }),
    groups: ['menu_access'],
  });
}

/** What sends the fees that a combo is charged with. */
export function comboFeeSaver(edit: ComboEdit, linked: readonly Fee[]): (ids: number[]) => Promise<void> {
  const idsOf = (fees: readonly Fee[]) => fees.map(({ id }) => Number(id));
  const address = () => `/api/combos/${edit.id}/fees`;
  return listSaver<number>({
    stored: idsOf(linked),
    nameOf: Number,
    readNow: async () => idsOf(await dataOf<'GET /api/combos/{id}/fees'>(address())),
    write: fee_ids =>
      api(address(), {
        method: 'PUT',
        body: JSON.stringify({ fee_ids } satisfies SentTo<'PUT /api/combos/{id}/fees'>),
      }),
  });
}

function rulesAsSent({ channels, sales_type_ids, members_only, member_level_ids }: MenuAccess): MenuAccess {
  return { channels, sales_type_ids, members_only, member_level_ids };
}

function partAsSent(part: ComboItem): Omit<ComboItem, 'id'> {
  const { item_id, variant_id, quantity, price_delta, group_name, group_name_zh, group_mode, required_quantity } = part;
  return { item_id, variant_id, quantity, price_delta, group_name, group_name_zh, group_mode, required_quantity };
}

/** Saves the combo with its contents, then its fees and pictures. The next press goes on with the same combo. */
export async function saveCombo(
  form: HTMLFormElement,
  edit: ComboEdit,
  send: () => Promise<unknown>,
  sendFees: (ids: number[]) => Promise<void>,
): Promise<void> {
  // The form's controls are off as soon as this waits.
  const sending = send();
  const fee_ids = chosenFeeIds(form);
  edit.isHalfSaved = true;
  try {
    await sending;
    if (String(fee_ids) !== edit.fees) {
      // What gets no answer may be stored, and is sent again in any case.
      edit.fees = null;
      await sendFees(fee_ids);
      edit.fees = String(fee_ids);
    }
    await savePictures(form, edit);
    edit.isHalfSaved = false;
  } catch (failure) {
    // The dialog tells it, unless somebody has closed it.
    if (!form.isConnected) toast(tr((failure as Error).message), 'error');
    throw failure;
  } finally {
    beginCacheGeneration();
  }
}

function comboBody(form: HTMLFormElement): Record<string, unknown> {
  const body: Record<string, unknown> = {};
  for (const [name, value] of new FormData(form)) if (name !== '_image') body[name] = value;
  for (const name of ['sell_price', 'member_price']) body[name] = amountIn(fieldIn(form, name));
  for (const name of ['is_for_sale', 'is_non_discounted', 'is_recommended']) body[name] = fieldIn(form, name).checked;
  const company_id = currentStore()?.company_id;
  return { ...body, ...globalThis.NalvoComboCatalog!.collect(form), ...(company_id && { company_id }) };
}
