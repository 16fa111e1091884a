import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { framework } from '../../../subsystems';
import { chosenFeeIds } from '../catalog-fee-section';
import { collectItemSaleSchedules } from '../item-sale-windows';
import { itemBody, newItemBody } from './item-body';
import { changesSince, type ItemPart, itemRelationshipDraft, tickedIngredients, toppingLinksIn } from './item-draft';
import type { ItemEdit } from './item-edit';
import { saveOptions, settleOptions } from './save-options';
import { savePictures } from './save-pictures';
import { saveVariants, settleVariants } from './save-variants';

/** Saves the item, then what has changed of all that belongs to it. The next press goes on where this one stopped. */
export async function saveItem(form: HTMLFormElement, edit: ItemEdit): Promise<void> {
  // The form's controls are off as soon as this waits.
  const own = itemBody(form, edit.record);
  const hasRelations = Object.values(changesSince(edit.baseline, itemRelationshipDraft(form))).some(Boolean);
  if (edit.id === null) edit.isHeld = hasRelations && own['is_for_sale'] === true;
  const body = edit.isHeld ? { ...own, is_for_sale: false } : own;
  await framework.savingForm(form, async () => {
    await framework.sendRecord(edit, { create: newItemBody(body), change: body });
    edit.isHalfSaved = true;
    await saveItemCatalogRelationships(form, edit);
    if (edit.isHeld) {
      const { is_for_sale, company_id } = own;
      await framework.sendRecord(edit, { create: {}, change: { is_for_sale, company_id } });
      edit.isHeld = false;
    }
    await savePictures(form, edit);
    edit.isHalfSaved = false;
  });
}

async function saveItemCatalogRelationships(form: HTMLFormElement, edit: ItemEdit): Promise<void> {
  await settleOptions(edit);
  await settleVariants(form, edit);
  const current = itemRelationshipDraft(form);
  const changes = changesSince(edit.baseline, current);
  const replace = async (part: Exclude<ItemPart, 'options' | 'variants'>, body: () => object) => {
    if (!changes[part]) return;
    await api(`/api/items/${edit.id}/${part}`, { method: 'PUT', body: JSON.stringify(body()) });
    edit.baseline[part] = current[part];
  };
  if (can('ingredients'))
    await replace('recipe', () => ({
      ingredients: tickedIngredients(form).map(({ id, quantity }) => ({
        ingredient_id: id,
        quantity: Number(quantity?.value),
      })),
    }));
  await replace('toppings', () => ({ toppings: toppingLinksIn(form) }));
  if (changes.options) await saveOptions(form, edit);
  if (changes.variants) await saveVariants(form, edit);
  await replace('fees', () => ({ fee_ids: chosenFeeIds(form) }));
  await replace('schedules', () => ({ schedules: collectItemSaleSchedules(form) }));
}
