import { optionRowsIn, priceIn, rowField, textIn } from '../../../shared/catalog/item-form-rows';
import { isRefusal } from '../../../shared/requests/refusal';
import { api } from '../../../shell/request/request';
import { framework } from '../../../subsystems';
import { LEGACY_DEFAULT_OPTION, type Option, type OptionBody } from '../catalog-records';
import { readOptions } from '../item-relations';
import { optionText } from './item-draft';
import type { ItemEdit, LostOption } from './item-edit';

/** Sends the options that differ, and deletes those that are gone. */
export async function saveOptions(form: HTMLFormElement, edit: ItemEdit): Promise<void> {
  const kept = new Set<number>();
  for (const [index, row] of optionRowsIn(form).entries()) {
    if (!textIn(row, 'catalog-option-name')) continue;
    const text = optionText(row, index);
    // A row that was taken away and came back may still carry the id of a deleted option.
    const stored = Number(row.dataset['optionId']);
    const id = edit.optionIds.has(stored) ? stored : null;
    const isSaved = id !== null && edit.baseline.options.get(row) === text;
    kept.add(isSaved ? id : await sendOption(edit, id, { row, text, body: optionBody(row, index, edit.id!) }));
  }
  for (const id of [...edit.optionIds]) {
    if (kept.has(id)) continue;
    await request(edit, framework.recordAddress('options', id), { method: 'DELETE' });
    edit.optionIds.delete(id);
  }
  edit.baseline.options = new Map(optionRowsIn(form).map((row, index) => [row, optionText(row, index)]));
}

async function sendOption(edit: ItemEdit, id: number | null, sent: LostOption): Promise<number> {
  const { data } = await request<{ data: Option }>(
    edit,
    framework.recordAddress('options', id),
    { method: id === null ? 'POST' : 'PATCH', body: JSON.stringify(sent.body) },
    id === null ? sent : true,
  );
  takeOption(edit, sent, Number(data.id));
  return Number(data.id);
}

function takeOption(edit: ItemEdit, { row, text }: LostOption, id: number): void {
  row.dataset['optionId'] = String(id);
  edit.optionIds.add(id);
  edit.baseline.options.set(row, text);
}

async function request<Reply>(
  edit: ItemEdit,
  address: string,
  options: { method: string; body?: string },
  lost: LostOption | true = true,
): Promise<Reply> {
  try {
    return await api<Reply>(address, options);
  } catch (failure) {
    if (!isRefusal(failure)) edit.lost.options = lost;
    throw failure;
  }
}

/** Finds out what became of a request without an answer: an option must not be there twice. */
export async function settleOptions(edit: ItemEdit): Promise<void> {
  const { options: lost } = edit.lost;
  if (!lost) return;
  const stored = await readOptions(edit.id);
  const ids = new Set(stored.map(({ id }) => Number(id)));
  const made = lost !== true && stored.find(option => !edit.optionIds.has(Number(option.id)) && isAsSent(option, lost));
  edit.optionIds = new Set([...edit.optionIds].filter(id => ids.has(id)));
  if (made) takeOption(edit, lost as LostOption, Number(made.id));
  delete edit.lost.options;
}

function isAsSent({ name, general_price, sort_order }: Option, { body }: LostOption): boolean {
  return (
    name === body.name && Number(general_price) === body.general_price && Number(sort_order ?? 0) === body.sort_order
  );
}

function optionBody(row: HTMLElement, sort_order: number, item_id: number): OptionBody {
  const name = textIn(row, 'catalog-option-name');
  const number = (field: string) => Number(rowField(row, field)?.value || 0);
  const isOn = (field: string) => !!rowField(row, field)?.checked;
  const keepsDefault = row.dataset['legacyDefault'] !== undefined && name === 'Default';
  return {
    item_id,
    name: keepsDefault ? LEGACY_DEFAULT_OPTION : name,
    sku: textIn(row, 'catalog-option-sku'),
    general_price: priceIn(row, 'catalog-option-general') ?? 0,
    member_price: priceIn(row, 'catalog-option-member'),
    cost_price: priceIn(row, 'catalog-option-cost') ?? 0,
    min_order: Math.max(1, number('catalog-option-minimum')),
    sort_order,
    is_for_sale: isOn('catalog-option-sale'),
    stock_tracking_enabled: isOn('catalog-option-stock'),
    low_stock_threshold: number('catalog-option-threshold'),
  };
}
