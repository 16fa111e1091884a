import { amountIn, fieldIn } from '../../../shared/screen/fields';
import { currentStore } from '../../../shell/current-outlet';
import { state } from '../../../shell/state';
import type { RecordBody, RecordEdit } from './record-edit';
import { recordSteps } from './record-steps';

/** Sales change these all the time: what a form showed when it opened must not undo them. */
const MOVING = ['points_balance', 'stock_quantity'];

const BELONGS_TO_OUTLET = [
  'categories',
  'topping-categories',
  'items',
  'combos',
  'toppings',
  'ingredient-categories',
  'ingredients',
  'suppliers',
  'fees',
  'table-groups',
  'reservations',
];

/** What a form says about its record, to make it and to change it. */
export interface FormBodies {
  create: RecordBody;
  change: RecordBody;
}

export function readForm(form: HTMLFormElement, { type, fields }: RecordEdit): FormBodies {
  const body: RecordBody = {};
  for (const [name, value] of new FormData(form)) if (name !== '_image' && name !== 'store_ids') body[name] = value;
  for (const field of form.querySelectorAll<HTMLInputElement>('[data-number]')) body[field.name] = amountIn(field);
  const switches = fields.filter(([, , kind]) => kind === 'checkbox').map(([name]) => name);
  for (const name of type === 'fees' ? ['enabled', 'is_global'] : switches) {
    const control = fieldIn(form, name);
    if (control) body[name] = control.checked;
  }
  recordSteps[type]?.body?.(body, form);
  const company = currentStore()?.company_id;
  if (company) body['company_id'] = company;

  const change = { ...body };
  for (const name of MOVING) {
    const field = fieldIn(form, name);
    if (field?.value === field?.defaultValue) delete change[name];
  }
  if (change['password'] === '') delete change['password'];
  for (const each of [body, change])
    for (const name of ['points_balance', 'total_spend']) if (each[name] === '') delete each[name];
  return { create: BELONGS_TO_OUTLET.includes(type) ? { ...body, store_id: state.storeId } : body, change };
}

/** What was saved counts as what the form began with. */
export function keepMoving(form: HTMLFormElement): void {
  for (const name of MOVING) {
    const field = fieldIn(form, name);
    if (field) field.defaultValue = field.value;
  }
}
