/*
 * Lets the operator give a member points in a dialog, typed in the field or on the drawn keys,
 * together with a reason. The form is drawn first, then the keys and the reason list are connected
 * to it, and on saving the values are read from the fields and handed on as a gift. Drawing,
 * connecting and saving meet only in the field names and the data attributes, so a change to one
 * of these has to be made in all three places.
 */
import { typeKey } from '../../../shared/checkout/amount-entry';
import { html, raw } from '../../../shared/page/html';
import { keySign } from '../../../shared/page/key-sign';
import type { Gift } from '../../../shared/requests/service/loyalty';
import { amountIn, decimalInput, fieldIn, labelled, selectField, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { tellFailure } from '../../views/tell-failure';
import { knownMember } from './member-view-data';
import { refreshMemberActions } from './members-view';
import { sendGift } from './send-gift';

/**
 * These texts are shown through tr, but go out untranslated as the reason. 'Other' is also
 * compared literally on saving and in bind.
 */
const REASONS = ['Loyalty reward', 'Birthday gift', 'Service recovery', 'Other'];
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0', '.', 'back'];

/** Gives a member points, for a reason that is kept. */
export async function openMemberPointGift(memberId: number): Promise<void> {
  // An id that neither the members view nor the register's data has opens nothing.
  const member = knownMember(memberId);
  if (!member) return;
  formDialog(services, {
    id: 'member-point-gift-form',
    title: tr('Gift points'),
    subtitle: member.name,
    subtitleIsName: true,
    body: form(),
    submit: tr('Confirm'),
    bind,
    save: form => {
      const reason = fieldIn(form, 'reason').value;
      // For 'Other' the trimmed text of the second field goes out, so the service gets what was
      // written and not the word 'Other'.
      const gift: Gift = {
        store_id: state.storeId,
        type: 'points',
        points: Number(amountIn(fieldIn(form, 'points'))),
        reason: reason === 'Other' ? fieldIn(form, 'other').value.trim() : reason,
      };
      return sendGift(memberId, gift, tr('Points gifted.'));
    },
    saved: () => tellFailure(refreshMemberActions(memberId)),
  });
}

function form() {
  const reasons = [
    { value: '', label: tr('Choose a reason') },
    ...REASONS.map(reason => ({ value: reason, label: tr(reason) })),
  ];
  const points = html`<span class="field"><input ${raw(decimalInput())} name="points" min="0.01" max="1000000" step="0.01" required></span>`;
  const keys = KEYS.map(
    key =>
      html`<button type="button" class="button" data-gift-key="${key}" aria-label="${key === 'back' ? tr('Backspace') : key}">${raw(keySign(key))}</button>`,
  );
  return html`<div class="point-gift">
    <div>
      ${raw(labelled(tr('Gift points'), points, undefined, true))}
      ${raw(selectField({ name: 'reason', label: tr('Gift reason'), required: true }, reasons))}
      <div data-other-reason hidden>${raw(textField({ name: 'other', label: tr('Other reason'), disabled: true, required: true, more: html`minlength="2" maxlength="120"` }))}</div>
      <p class="quiet">${tr('Operator')}: <span data-no-translate>${state.boot?.user.name}</span></p>
    </div>
    <div class="gift-keys">${raw(keys)}</div>
  </div>`;
}

function bind(form: HTMLFormElement): void {
  const points = fieldIn(form, 'points');
  const other = fieldIn(form, 'other');
  // What the keys have gathered so far, kept apart from the field because it may end in a point.
  // Typing in the field empties it, and the next key then starts from the field's own amount.
  // Setting the value by script fires no input event, so the keys don't empty it themselves.
  let typed = '';
  points.addEventListener('input', () => {
    typed = '';
  });
  fieldIn(form, 'reason').addEventListener('change', ({ target }) => {
    // A disabled field is left out of the browser's validation; a hidden one that is required
    // would otherwise block the form.
    other.disabled = (target as HTMLSelectElement).value !== 'Other';
    form.querySelector<HTMLElement>('[data-other-reason]')!.hidden = other.disabled;
  });
  form.addEventListener('click', ({ target }) => {
    const key = (target as Element).closest<HTMLElement>('[data-gift-key]')?.dataset['giftKey'];
    if (!key) return;
    typed = typeKey(typed || amountIn(points), key, 2);
    // With a comma as the mark, '12.' is shown as '12,0', while typed stays '12.' so that the next
    // digit follows the point and not the added zero.
    points.value = (typed.endsWith('.') ? `${typed}0` : typed).replace('.', points.dataset['mark']!);
  });
}
