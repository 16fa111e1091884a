import { isSameValue } from '../../../shared/carry-change';
import { optionRowsIn, priceIn, rowField, textIn } from '../../../shared/catalog/item-form-rows';
import { isOff } from '../../../shared/flags';
import { isRefusal } from '../../../shared/requests/refusal';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import { state } from '../../../shell/state';
import { framework } from '../../../subsystems';
import { LEGACY_DEFAULT_OPTION, type Option, type OptionBody } from '../catalog-records';
import { readOptions } from '../item-relations';
import { optionText } from './item-draft';
import type { ItemEdit, LostOption, OpenOption } from './item-edit';

/** The options of a form that nobody has touched yet. */
export function openedOptions(form: HTMLFormElement, stored: readonly Option[]): ItemEdit['options'] {
  const rows = optionRowsIn(form);
  return new Map(
    stored.map(option => {
      const index = rows.findIndex(({ dataset }) => Number(dataset['optionId']) === Number(option.id));
      return [Number(option.id), { stored: option, readings: index < 0 ? [] : [optionBody(rows[index]!, index)] }];
    }),
  );
}

/** Sends the options that differ, and deletes those that are gone. What others have changed since stays. */
export async function saveOptions(form: HTMLFormElement, edit: ItemEdit): Promise<void> {
  const now = await readNow(edit);
  heedDeleted(form, edit, now);
  const kept = new Set<number>();
  for (const [index, row] of optionRowsIn(form).entries()) {
    if (!textIn(row, 'catalog-option-name')) continue;
    const text = optionText(row, index);
    const id = storedId(edit, row);
    const isSaved = id !== null && edit.baseline.options.get(row) === text;
    kept.add(isSaved ? id : await sendOption(edit, now, { row, text, body: optionBody(row, index) }));
  }
  for (const id of [...edit.options.keys()]) {
    if (kept.has(id)) continue;
    await request(edit, framework.recordAddress('options', id), { method: 'DELETE' });
    edit.options.delete(id);
  }
  edit.baseline.options = new Map(optionRowsIn(form).map((row, index) => [row, optionText(row, index)]));
}

/** Somebody may have gone on to another outlet, whose list has none of them: then nothing is known of others' changes. */
async function readNow({ id, storeId, options }: ItemEdit): Promise<readonly Option[]> {
  if (!options.size || state.storeId !== storeId) return [...options.values()].map(({ stored }) => stored);
  return readOptions(id);
}

/** A row that was taken away and came back may still carry the id of a deleted option. */
function storedId(edit: ItemEdit, row: HTMLElement): number | null {
  const id = Number(row.dataset['optionId']);
  return edit.options.has(id) ? id : null;
}

/** What somebody else has deleted leaves the form as well, unless it was changed there: then it is made anew. */
function heedDeleted(form: HTMLFormElement, edit: ItemEdit, now: readonly Option[]): void {
  const isGone = (id: number) => !now.some(option => Number(option.id) === id);
  for (const [index, row] of optionRowsIn(form).entries()) {
    const id = storedId(edit, row);
    if (id === null || !isGone(id)) continue;
    const { sort_order: _place, ...typed } = optionBody(row, index);
    const isTouched = edit.options.get(id)!.readings.some(reading => !isSameValue({ ...reading, ...typed }, reading));
    if (!isTouched) row.remove();
  }
  for (const id of [...edit.options.keys()]) if (isGone(id)) edit.options.delete(id);
}

async function sendOption(edit: ItemEdit, now: readonly Option[], sent: LostOption): Promise<number> {
  const id = storedId(edit, sent.row);
  const known = id === null ? undefined : edit.options.get(id)!;
  const current = now.find(option => Number(option.id) === id);
  const body: SentTo<'POST /api/resources/options'> = {
    item_id: edit.id!,
    ...(known && current ? besideOthers(sent.body, known, current) : sent.body),
  };
  if (known) {
    // Without an answer it may be stored, also when the next press says what was there before.
    known.readings.push(sent.body);
    edit.baseline.options.set(sent.row, '');
  }
  const { data } = await request<ReplyTo<'POST /api/resources/options'>>(
    edit,
    framework.recordAddress('options', id),
    { method: id === null ? 'POST' : 'PATCH', body: JSON.stringify(body) },
    id === null ? sent : true,
  );
  takeOption(edit, sent, data);
  return Number(data.id);
}

/** What was left alone in a row goes out as it is stored now. */
function besideOthers(typed: OptionBody, { stored, readings }: OpenOption, now: Option): OptionBody {
  if (isSameValue(stored, now)) return typed;
  const isTouched = (name: string) => readings.some(reading => reading[name as 'name'] !== typed[name as 'name']);
  const others = Object.entries(asSent(now)).filter(([name]) => !isTouched(name));
  return { ...typed, ...Object.fromEntries(others) };
}

function takeOption(edit: ItemEdit, { row, text, body }: LostOption, stored: Option): void {
  row.dataset['optionId'] = String(stored.id);
  edit.options.set(Number(stored.id), { stored, readings: [body] });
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
  const made = lost !== true && stored.find(option => !edit.options.has(Number(option.id)) && isAsSent(option, lost));
  if (made) takeOption(edit, lost as LostOption, made);
  delete edit.lost.options;
}

/** By its name and prices: the service may give it a code or a place of its own. */
function isAsSent(option: Option, { body }: LostOption): boolean {
  const { name, general_price, member_price } = asSent(option);
  return name === body.name && general_price === body.general_price && member_price === body.member_price;
}

/** A stored option in the words in which it is sent. */
function asSent(option: Option): OptionBody {
  const { name, sku, general_price, member_price, cost_price, min_order, sort_order, low_stock_threshold } = option;
  return {
    name,
    sku: sku ?? '',
    general_price: Number(general_price),
    member_price: member_price == null ? null : Number(member_price),
    cost_price: Number(cost_price ?? 0),
    min_order: Number(min_order ?? 1),
    sort_order: Number(sort_order ?? 0),
    is_for_sale: !isOff(option.is_for_sale),
    stock_tracking_enabled: !!option.stock_tracking_enabled,
    low_stock_threshold: Number(low_stock_threshold ?? 0),
  };
}

function optionBody(row: HTMLElement, sort_order: number): OptionBody {
  const name = textIn(row, 'catalog-option-name');
  const number = (field: string) => Number(rowField(row, field)?.value || 0);
  const isOn = (field: string) => !!rowField(row, field)?.checked;
  const keepsDefault = row.dataset['legacyDefault'] !== undefined && name === 'Default';
  return {
    name: keepsDefault ? LEGACY_DEFAULT_OPTION : name,
    sku: textIn(row, 'catalog-option-sku'),
    general_price: priceIn(row, 'catalog-option-general') ?? 0,
    member_price: priceIn(row, 'catalog-option-member'),
    cost_price: priceIn(row, 'catalog-option-cost') ?? 0,
    min_order: Math.max(1, number('catalog-option-minimum')),
    sort_order,
    is_for_sale: isOn('catalog-option-sale'),
    stock_tracking_enabled: isOn('catalog-option-stock'),
    low_stock_threshold: priceIn(row, 'catalog-option-threshold') ?? 0,
  };
}
