/*
 * Sets new passwords along two paths: a mailed code for somebody who is signed out, and the
 * running session for somebody whose password is marked for change. Both check the typed pair
 * first and end in changePassword, which stores the hash and clears the mark. The length rule is
 * shared with sign-up.
 */
import type { UserRow } from '../../accounts';
import { mailText } from '../../mail-text';
import { bodyFields } from '../../request-body';
import { hashSecret } from '../../secrets';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { requireAccount } from '../../session-cookie';
import type { Fields } from '../../store/records';

const SHORTEST = 8;

/** New passwords: for those who forgot theirs, and for those who were given a temporary one. */
export const passwords: Family = service => {
  const { accounts, codes, sendMail } = service;
  return newRoutes()
    .post('/auth/forgot-password', async c => {
      const email = String((await bodyFields(c)).email ?? '')
        .trim()
        .toLowerCase();
      const user = accounts.find(email);
      // Without an account there is no code and no mail, yet the reply is the same as for a known
      // address.
      const code = user && codes.create('new-password', user.id);
      if (code) sendMail({ to: email, text: mailText(c, '{code} lets you choose a new password.', { code }) });
      return { email };
    })
    .post('/auth/reset-password', async c => {
      const { email, otp, ...fields } = await bodyFields(c);
      // Checked before the code is redeemed: a code works once, and a mistyped confirmation must
      // not use it up.
      const password = confirmedPassword(fields);
      const user = accounts.find(String(email ?? ''));
      // The lines below use user! and so rely on this call to throw when the address has no
      // account.
      codes.redeem('new-password', user?.id ?? String(email), String(otp ?? ''));
      await changePassword(service, user!, password);
      accounts.signIns.endAllOf(user!.id);
      return { message: 'Your password is changed. Sign in with the new one.' };
    })
    .post('/auth/change-temporary-password', async c => {
      const { user } = requireAccount(service, c);
      const password = confirmedPassword(await bodyFields(c));
      if (!user.password_change_required)
        throw new ServiceError(409, 'TEMPORARY_PASSWORD_NOT_ACTIVE', 'You have already chosen your own password.');
      await changePassword(service, user, password);
      return { message: 'Your new password is set.' };
    });
};

async function changePassword({ records }: Service, user: UserRow, password: string): Promise<void> {
  records.change('users', user, { password_hash: await hashSecret(password), password_change_required: false });
}

function confirmedPassword({ password, confirm_password }: Fields): string {
  // Two absent passwords are equal and pass here; checkedPassword then refuses them as too short.
  if (password !== confirm_password) throw new ServiceError(400, 'PASSWORD_MISMATCH', 'Passwords do not match.');
  return checkedPassword(password);
}

export function checkedPassword(password: unknown): string {
  const text = String(password ?? '');
  if (text.length < SHORTEST)
    throw new ServiceError(400, 'PASSWORD_TOO_SHORT', `Choose a password of at least ${SHORTEST} characters.`);
  return text;
}
