/*
 * Draws the outlets as tick boxes, refuses a save that would leave somebody without an outlet
 * where one is asked for, and puts the ticked ids into the body as numbers. The tick boxes are the
 * only state: check and body read them from the form.
 */
import { html, type Markup, raw } from '../../../../shared/page/html';
import { fieldIn } from '../../../../shared/screen/fields';
import { state } from '../../../../shell/state';
import { tr } from '../../../../shell/texts/language';
import type { RecordEdit } from '../record-edit';
import type { RecordSteps } from '../record-steps';

export const userSteps: RecordSteps = {
  sections: assignedStores,
  // Without any, somebody would work in all of them. Whoever does already, or has no other, can stay so.
  check(form, { record }) {
    // With a single outlet there is nothing to choose, so a new user is not asked.
    const hasChoice = form.querySelectorAll('[name="store_ids"]').length > 1;
    const isAsked = record.id === undefined ? hasChoice : !!(record['store_ids'] as unknown[] | undefined)?.length;
    // An admin_store user passes without a tick, whatever was assigned before.
    const leads = fieldIn(form, 'role').value === 'admin_store';
    return isAsked && !leads && !form.querySelector('[name="store_ids"]:checked')
      ? tr('Assign at least one outlet.')
      : null;
  },
  body(body, form) {
    const ticked = [...form.querySelectorAll<HTMLInputElement>('[name="store_ids"]:checked')];
    body['store_ids'] = ticked.map(({ value }) => Number(value));
  },
};

function assignedStores({ record }: RecordEdit): Markup {
  // Ids on both sides become numbers, so a stored '3' ticks outlet 3.
  const assigned = new Set((record['store_ids'] as unknown[] | undefined)?.map(Number));
  const stores = (state.boot?.stores ?? []).map(
    ({ id, name }) =>
      html`<label class="tick-line"><input type="checkbox" class="tick-box" name="store_ids" value="${id}"${assigned.has(Number(id)) && ' checked'}><span data-no-translate>${name}</span></label>`,
  );
  return html`<div class="labelled-field" role="group" aria-labelledby="assigned-stores"><span id="assigned-stores">${tr('Assigned stores')}</span><div class="tick-list">${raw(stores)}</div></div>`;
}
