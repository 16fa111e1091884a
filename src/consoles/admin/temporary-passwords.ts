/*
 * Plugs the temporary password section into a person picker: it binds the buttons, draws the state
 * of the chosen person and empties the result again. Generating goes through `issue`, whose
 * callback merges the returned account into the user, fills the result panel and returns the
 * status message. `busy` and `can_issue_password` are tested both for the button in `show` and for
 * the press in `generate`.
 */
import type { PasswordUser } from '../../shared/requests/service/consoles/passwords';
import { button, choice, element, type Issued, input, issue, write } from './person-choice';
import { copySecret, describePerson } from './secret-field';

/** A password that its person replaces at the next sign-in. */
export const temporaryPasswords: Issued = {
  bind() {
    button('password-generate').addEventListener('click', generate);
    button('password-copy').addEventListener('click', () => {
      if (!input('password-value').value) return;
      copySecret(
        'password-value',
        'password-message',
        'Temporary password copied. Share it privately with the selected user.',
        'Select and copy the temporary password manually.',
      );
    });
  },
  show({ user, busy }) {
    const none = 'Choose a user to generate or reset their temporary password.';
    describePerson('password-user-details', user, aboutAccount, none);
    button('password-generate').disabled = busy || !user?.can_issue_password;
    // A falsy version counts as no temporary password yet. The local name hides the function
    // `generate` inside `show` only; `bind` still reaches the function.
    const generate = user?.temporary_password_version ? 'Reset temporary password' : 'Generate temporary password';
    write('password-generate', busy ? 'Working…' : generate);
  },
  clear() {
    input('password-value').value = '';
    write('password-result-user', '');
    element('password-result').hidden = true;
  },
};

function aboutAccount(user: PasswordUser): (string | false | undefined)[] {
  const opens = user.enable_on_password_issue
    ? 'Resetting this password enables the migrated account for the open restaurant. History continues importing.'
    : 'Resetting this password keeps the account inactive.';
  const outlets = user.outlets.map(({ name }) => name).join(', ');
  // Lines that do not apply stay in the list as falsy entries, so `describePerson` receives those
  // too. With no outlets the joined text is empty and its line becomes false.
  return [
    `${user.role.replaceAll('_', ' ')} · ${user.active ? 'Active account' : 'Inactive account'}`,
    !!outlets && `Assigned outlets: ${outlets}. This password applies across this user’s outlets.`,
    !user.active && opens,
    user.blocker,
    !!user.password_change_required && 'The user must still replace their temporary password.',
  ];
}

function generate(): void {
  const { user, busy } = choice();
  if (busy || !user?.can_issue_password) return;
  issue(
    'temporary-password',
    'password-message',
    {
      begin: 'Generating a temporary password and signing out existing sessions…',
      unheard: 'The old password may have ended all the same: generate another one.',
    },
    ({ temporary_password, account, revoked_session_count }, user) => {
      // Copies the account's fields onto the user object itself, so whoever holds that object sees
      // them without another request.
      Object.assign(user, account);
      input('password-value').value = temporary_password;
      write('password-result-user', `${account.name} · Sign in: ${account.login_identifier}`);
      element('password-result').hidden = false;
      const inactive = account.active ? '' : ' Account remains inactive.';
      return `Temporary password generated. ${revoked_session_count} existing sessions signed out.${inactive}`;
    },
  );
}
