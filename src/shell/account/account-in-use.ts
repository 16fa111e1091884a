/*
 * Turns a sign-in refused with POS_ACCOUNT_IN_USE into a dialog, with a button for each session
 * that may be released. The same failure can arrive twice, first without `recover` and then with
 * it. The data-account-in-use mark in the dialog tells which kind is open: a plain one gives way
 * to a recoverable one, but not the reverse. The sign-in screen looks for the mark too and leaves
 * such a dialog open.
 */
import { html, raw } from '../../shared/page/html';
import { closeModal, modal } from '../dialogs/dialogs';
import { $, $$ } from '../dom';
import { ApiError } from '../request/api-error';
import { tr } from '../texts/language';

/** A sign-in on another register that can be released from here. */
interface Recovery {
  code: string;
  session_id: number;
  store_name?: string;
}

/** Says that the account works on another register; false for any other failure. `recover` may release that one. */
export function showPosAccountInUse(failure: unknown, recover?: (sessionId: number) => void): boolean {
  if (!(failure instanceof ApiError) || failure.code !== 'POS_ACCOUNT_IN_USE') return false;
  // Without `recover` a button could do nothing, so none is offered; this is also why the click
  // handler can rely on it.
  const recoveries = recover ? recoveriesOf(failure) : [];
  const open = $('#modal-root [data-account-in-use]');
  // Only the sign-in itself can offer a way on; the request layer has shown the plain dialog before.
  if (open && (!recoveries.length || open.dataset['accountInUse'] === 'recoverable')) return true;

  modal({
    title: tr('Account already signed in'),
    trackChanges: false,
    body: html`<div class="account-in-use" data-account-in-use="${recoveries.length ? 'recoverable' : ''}">
      <p>${tr('You are already signed in on another POS device. Please sign out on that device before signing in on this device.')}</p>
      ${raw(
        recoveries.length > 0 &&
          html`<p>${tr('Reinstalled this POS? Continue here to release the previous login. Synchronize any pending sales on the old POS first.')}</p>`,
      )}
    </div>`,
    footer: html`<button type="button" class="button" data-account-cancel autofocus>${tr('Cancel')}</button>
      ${raw(recoveries.map(recoveryButton))}`,
  });
  $('#modal-root [data-account-cancel]')!.addEventListener('click', () => closeModal());
  for (const button of $$<HTMLButtonElement>('#modal-root [data-recover-session]')) {
    button.addEventListener('click', () => {
      // Closed first, so that a dialog which `recover` opens isn't the one closed here.
      closeModal();
      recover!(Number(button.dataset['recoverSession']));
    });
  }
  return true;
}

function recoveryButton({ session_id, store_name }: Recovery) {
  const label = tr('Continue on this POS');
  return html`<button type="button" class="button primary" data-recover-session="${session_id}">
    <span>${label}${raw(!!store_name && html` · <span data-no-translate>${store_name}</span>`)}</span>
  </button>`;
}

/**
 * The details come unchecked from the service: anything but a list counts as empty, and null rows
 * are dropped. Only safe integers pass, so an id survives its way through the button's attribute,
 * as 42 to "42" and back.
 */
function recoveriesOf({ payload }: ApiError): Recovery[] {
  const details = payload.error?.details;
  return (Array.isArray(details) ? (details as Recovery[]) : []).filter(
    row => row?.code === 'POS_SESSION_RECOVERY' && Number.isSafeInteger(row.session_id),
  );
}
