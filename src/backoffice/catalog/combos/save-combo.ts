import { amountIn, fieldIn } from '../../../shared/screen/fields';
import { currentStore } from '../../../shell/current-outlet';
import { toast } from '../../../shell/dialogs/notices';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { framework } from '../../../subsystems';
import type { SentRecord } from '../../framework';
import { chosenFeeIds } from '../catalog-fee-section';
import { type PicturesEdit, savePictures } from '../item-save/save-pictures';

/** A combo while its dialog is open. */
export type ComboEdit = SentRecord & PicturesEdit;

/** Saves the combo with its contents, then its fees and pictures. The next press goes on with the same combo. */
export async function saveCombo(form: HTMLFormElement, edit: ComboEdit): Promise<void> {
  // The form's controls are off as soon as this waits.
  const body = comboBody(form);
  const fee_ids = chosenFeeIds(form);
  try {
    await framework.sendRecord(edit, {
      create: { ...body, auto_generate_sku: true, store_id: state.storeId },
      change: body,
    });
    await api(`/api/combos/${edit.id}/fees`, { method: 'PUT', body: JSON.stringify({ fee_ids }) });
    await savePictures(form, edit);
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
