import { copyValue } from '../../shared/page/copy-value';
import { draw, html, type Markup, raw } from '../../shared/page/html';
import type { PasswordUser } from '../../shared/requests/service/consoles/passwords';
import { element, input, write } from './person-choice';

/** Copies what was issued, or marks it for whoever has to do so by hand. `line` says which. */
export async function copySecret(id: string, line: string, done: string, byHand: string): Promise<void> {
  try {
    await copyValue(input(id).value);
    write(line, done);
  } catch {
    input(id).select();
    write(line, byHand);
  }
}

/** Who somebody is, how they sign in, and what else there is to know before something is issued for them. */
export function describePerson(
  id: string,
  user: PasswordUser | undefined,
  more: (user: PasswordUser) => (string | false | undefined)[],
  none: string,
): void {
  const line = (text: string | false | undefined): Markup | false => !!text && html`<p>${text}</p>`;
  draw(
    element(id),
    user
      ? html`<strong data-no-translate>${user.name}</strong>${raw([`Sign in: ${user.login_identifier || 'Unavailable'}`, ...more(user)].map(line))}`
      : html`<p>${none}</p>`,
  );
}
