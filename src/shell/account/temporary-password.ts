/*
 * Sends the new password, then starts the page again with the session it allows. The form's own
 * `submitting` mark keeps a second submit out while the first is under way, and is cleared whether
 * that succeeds or fails.
 */
import type { ReplyTo } from '../../shared/requests/service';
import { toast } from '../dialogs/notices';
import { $ } from '../dom';
import type { ApiError } from '../request/api-error';
import { api } from '../request/request';
import { bootstrap } from '../start/bootstrap';
import { tr } from '../texts/language';
import { requireSamePasswords } from './password-reset';

/** Replaces the password that somebody else chose; then the session can begin. */
export async function setTemporaryPassword(fields: Record<string, string>, form: HTMLFormElement): Promise<void> {
  if (form.dataset['submitting'] === 'true') return;
  // Throws before the mark is set, so a mismatch leaves the form ready for another try.
  requireSamePasswords(fields);
  const button = $<HTMLButtonElement>('[type="submit"]', form)!;
  form.dataset['submitting'] = 'true';
  button.disabled = true;
  try {
    const message = await sendPassword(fields);
    form.reset();
    toast(message);
    await bootstrap(true);
  } finally {
    delete form.dataset['submitting'];
    button.disabled = false;
  }
}

async function sendPassword(fields: Record<string, string>): Promise<string> {
  try {
    const request = { method: 'POST', body: JSON.stringify(fields) };
    return (await api<ReplyTo<'POST /auth/change-temporary-password'>>('/auth/change-temporary-password', request))
      .message;
  } catch (failure) {
    // A password that has been set already counts as success: its text is shown and the start goes
    // on.
    if ((failure as ApiError).code !== 'TEMPORARY_PASSWORD_NOT_ACTIVE') throw failure;
    return tr('Password setup is already complete. Continuing to your account.');
  }
}
