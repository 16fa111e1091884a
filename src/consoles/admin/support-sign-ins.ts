/*
 * Issues a password for one sign-in as the chosen user and shows it until it is cleared or found
 * expired. `show` decides whether the choice allows it, `generate` asks for the password and fills
 * the result, and `copy` hands it out while it is valid. `expires` and the result fields belong
 * together: `generate` sets them and `hide` resets them.
 */
import { button, type Choice, choice, element, type Issued, input, issue, write } from './person-choice';
import { copySecret, describePerson } from './secret-field';

/** When the password on show ends. */
let expires = 0;

/** A password for one sign-in as somebody else, who keeps their own. */
export const supportSignIns: Issued = {
  bind() {
    button('support-login-generate').addEventListener('click', generate);
    button('support-login-copy').addEventListener('click', copy);
  },
  show(choice) {
    const isPossible = mayUseSupportLogin(choice);
    describePerson(
      'support-login-details',
      choice.user,
      ({ blocker }) => [
        isPossible
          ? 'The owner’s password and sessions will stay unchanged.'
          : blocker || 'Support login requires an already active account and company.',
      ],
      'Choose a user above to generate a support login.',
    );
    button('support-login-generate').disabled = choice.busy || !isPossible;
    write('support-login-generate', choice.busy ? 'Working…' : 'Generate one-time login password');
  },
  clear() {
    hide();
    write('support-login-message', '');
  },
};

/**
 * Empties the field as well as hiding it, since a hidden input would still hold the password. An
 * empty field also makes `copy` do nothing.
 */
function hide(): void {
  expires = 0;
  input('support-login-value').value = '';
  write('support-login-result-user', '');
  write('support-login-expiry', '');
  element('support-login-result').hidden = true;
}

/**
 * A user without a company passes, because a missing status counts as active. A company with any
 * other status rules it out, even for an active user.
 */
function mayUseSupportLogin({ user, company }: Choice): boolean {
  return !!user?.can_issue_password && user.active && (company?.status ?? 'active') === 'active';
}

function generate(): void {
  const chosen = choice();
  // Checked again at the press, as the choice may have changed since the button was last drawn.
  if (chosen.busy || !mayUseSupportLogin(chosen)) return;
  issue(
    'support-login',
    'support-login-message',
    { begin: 'Generating a one-time support login…', unheard: 'Generate another one.' },
    ({ one_time_password, expires_time, account }) => {
      // In milliseconds, as `copy` compares it with `Date.now()`.
      expires = expires_time;
      input('support-login-value').value = one_time_password;
      write('support-login-result-user', `${account.name} · Sign in: ${account.login_identifier}`);
      write('support-login-expiry', `Use once, before ${new Date(expires_time).toLocaleString()}.`);
      element('support-login-result').hidden = false;
      return 'Support login generated. The owner’s password and sessions are unchanged.';
    },
  );
}

function copy(): void {
  if (!input('support-login-value').value) return;
  // The moment of expiry itself is already too late: with `expires` at 5000, a press at 4999
  // copies and one at 5000 hides the password.
  if (Date.now() >= expires) {
    hide();
    write('support-login-message', 'This code has expired. Generate a new one-time login password.');
    return;
  }
  copySecret(
    'support-login-value',
    'support-login-message',
    'One-time password copied. Use it in the normal login password field.',
    'Select and copy the one-time password manually.',
  );
}
