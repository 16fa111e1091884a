import { textIn, variantRowsIn } from '../../../shared/catalog/item-form-rows';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import type { Variant, VariantBody } from '../catalog-records';
import { readVariants } from '../item-relations';
import { itemRelationshipDraft, variantControls } from './item-draft';
import type { ItemEdit } from './item-edit';

/** Replaces the item's variants, unless somebody else has changed them meanwhile. */
export async function saveVariants(form: HTMLFormElement, edit: ItemEdit): Promise<void> {
  const known = new Set(edit.variants.map(({ id }) => id));
  const records = globalThis
    .NalvoItemVariants!.collect(form)
    // A row that was taken away and came back may still carry the id of a deleted variant.
    .map(record => ({ ...record, id: known.has(record.id!) ? record.id : null }));
  const rows = variantRowsIn(form).filter(row => textIn(row, 'catalog-variant-name'));
  const body: SentTo<'PUT /api/items/{id}/variants'> = {
    variants: records,
    expected_ids: [...known],
    expected_versions: edit.variants,
  };
  try {
    const options = { method: 'PUT', body: JSON.stringify(body) };
    const { data } = await api<ReplyTo<'PUT /api/items/{id}/variants'>>(`/api/items/${edit.id}/variants`, options);
    takeVariants(edit, rows, data);
  } catch (failure) {
    if (!isRefusal(failure)) edit.lost.variants = { rows, records, controls: variantControls(form) };
    throw failure;
  }
  edit.baseline.variants = itemRelationshipDraft(form).variants;
}

function takeVariants(edit: ItemEdit, rows: HTMLElement[], saved: Variant[]): void {
  for (const [index, row] of rows.entries()) row.dataset['variantId'] = String(saved[index]?.id ?? '');
  edit.variants = versionsOf(saved);
}

export function versionsOf(variants: readonly Variant[]): ItemEdit['variants'] {
  return variants.map(({ id, update_time = 0 }) => ({ id: Number(id), update_time }));
}

/** Finds out what became of a request without an answer: the ids and versions from before would be refused. */
export async function settleVariants(form: HTMLFormElement, edit: ItemEdit): Promise<void> {
  const { variants: lost } = edit.lost;
  if (!lost) return;
  // Only the reply to the request itself keeps the order in which they were sent.
  const placeOf = ({ sort_order }: Variant) => Number(sort_order ?? 0);
  const stored = (await readVariants(edit.id)).toSorted((one, other) => placeOf(one) - placeOf(other));
  const arrived = stored.length === lost.records.length && stored.every((row, at) => isAsSent(row, lost.records[at]!));
  if (arrived) takeVariants(edit, lost.rows, stored);
  if (arrived && variantControls(form) === lost.controls) edit.baseline.variants = itemRelationshipDraft(form).variants;
  delete edit.lost.variants;
}

function isAsSent(stored: Variant, sent: VariantBody): boolean {
  const price = (value: number | null | undefined) => (value === null || value === undefined ? null : Number(value));
  return (
    stored.name === sent.name &&
    (stored.group_name || null) === sent.group_name &&
    price(stored.general_price) === sent.general_price &&
    price(stored.member_price) === sent.member_price
  );
}
