import { amountIn, fieldIn } from '../../../shared/screen/fields';
import { currentStore } from '../../../shell/current-outlet';
import { epochFromStoreDateTime } from '../../../shell/texts/store-time';
import type { Item } from '../catalog-records';
import { SPECIAL_SWITCHES } from '../item-special';

export type ItemBody = Record<string, unknown>;

/** The drawer adds the menus that may sell the item. */
export interface ItemForm extends HTMLFormElement {
  _referenceCollect?: () => ItemBody;
}

const SWITCHES = ['stock_tracking_enabled', 'option_selection_required', ...SPECIAL_SWITCHES];

const CODES = ['sku', 'barcode'];

/** What a form says of the item itself. */
export function itemBody(form: ItemForm, record: Partial<Item>): ItemBody {
  const body: ItemBody = {};
  for (const [name, value] of new FormData(form)) if (name !== '_image') body[name] = value;
  for (const field of form.querySelectorAll<HTMLInputElement>('[data-number][name]:not([name=""]):not(:disabled)'))
    body[field.name] = amountIn(field);
  for (const name of CODES) if (name in body) body[name] = String(body[name]).trim();
  for (const name of SWITCHES) body[name] = fieldIn(form, name).checked;
  Object.assign(body, globalThis.NalvoItemPictures?.collectControls(form, record), form._referenceCollect?.());

  // The recipe says what an item costs: the typed cost waits until there is none.
  const cost = fieldIn(form, 'cost_price');
  if (cost?.disabled) body['cost_price'] = Number(cost.dataset['manualCost'] || 0);

  const [start, end] = ['sale_start_time', 'sale_end_time'].map(name =>
    epochFromStoreDateTime(fieldIn(form, name).value),
  );
  const company_id = currentStore()?.company_id;
  return { ...body, sale_start_time: start, sale_end_time: end, ...(company_id && { company_id }) };
}
