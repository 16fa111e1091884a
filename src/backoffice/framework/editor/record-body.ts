/*
 * Collects a form's values into the body that is sent, in layers where later ones replace earlier:
 * plain form data, numbers, switches, the steps of the record's type, and the company.
 */
import { amountIn, fieldIn } from '../../../shared/screen/fields';
import { currentStore } from '../../../shell/current-outlet';
import type { RecordBody, RecordEdit } from './record-edit';
import { recordSteps } from './record-steps';

/** What a form says about its record. */
export function readForm(form: HTMLFormElement, { type, fields }: RecordEdit): RecordBody {
  const body: RecordBody = {};
  for (const [name, value] of new FormData(form)) if (name !== '_image' && name !== 'store_ids') body[name] = value;
  for (const field of form.querySelectorAll<HTMLInputElement>('[data-number]')) body[field.name] = amountIn(field);
  // FormData leaves out a box that isn't ticked, so switches are read from their controls and an
  // off one is sent as false.
  const switches = fields.filter(([, , kind]) => kind === 'checkbox').map(([name]) => name);
  for (const name of type === 'fees' ? ['enabled', 'is_global'] : switches) {
    const control = fieldIn(form, name);
    if (control) body[name] = control.checked;
  }
  recordSteps[type]?.body?.(body, form);
  const company = currentStore()?.company_id;
  if (company) body['company_id'] = company;

  // As a text, an empty maximum would be one of zero.
  if (body['max_discount'] === '') body['max_discount'] = null;
  // Left empty, these are dropped from the body instead of being sent as empty texts.
  for (const name of ['points_balance', 'total_spend']) if (body[name] === '') delete body[name];
  return body;
}
