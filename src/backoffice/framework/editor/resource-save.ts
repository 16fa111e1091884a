import { toast } from '../../../shell/dialogs/notices';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { tr } from '../../../shell/texts/language';
import type { RecordEdit } from './record-edit';
import type { RecordRow } from './record-row';
import { recordSteps } from './record-steps';

const MOST_PICTURES = 5;

/** How pictures of these types are addressed. */
const PICTURED: Readonly<Partial<Record<string, string>>> = { toppings: 'topping', ingredients: 'ingredient' };

export function tooManyPictures(form: HTMLFormElement): string | null {
  return picturesIn(form).length > MOST_PICTURES ? tr('Choose no more than 5 images.') : null;
}

/** Saves in steps. Its dialog tells of a failure, or a notice does when somebody has closed that. */
export async function savingForm(form: HTMLFormElement, steps: () => Promise<void>): Promise<void> {
  try {
    await steps();
  } catch (failure) {
    if (!form.isConnected) toast(tr((failure as Error).message), 'error');
    throw failure;
  } finally {
    beginCacheGeneration();
  }
}

/** Saves the record, then what belongs to it. What has succeeded is not done again by the next press. */
export async function saveRecord(
  form: HTMLFormElement,
  edit: RecordEdit,
  send: () => Promise<RecordRow>,
): Promise<void> {
  edit.isHalfSaved = true;
  await savingForm(form, async () => {
    const saved = await send();
    await recordSteps[edit.type]?.afterSave?.(saved, form);
    await uploadPictures(form, edit);
    edit.isHalfSaved = false;
  });
}

async function uploadPictures(form: HTMLFormElement, { type, id, uploaded }: RecordEdit): Promise<void> {
  for (const picture of picturesIn(form)) {
    if (uploaded.has(picture)) continue;
    const body = new FormData();
    body.append('image', picture);
    if (type === 'toppings') body.append('replace', 'true');
    await api(`/api/media/${PICTURED[type]}/${id}`, { method: 'POST', body });
    uploaded.add(picture);
  }
}

function picturesIn(form: HTMLFormElement): File[] {
  return [...(form.querySelector<HTMLInputElement>('[name="_image"]')?.files ?? [])];
}
