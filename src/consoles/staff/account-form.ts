/*
 * Switches one form between making an account and changing one, and shows a generated password.
 * The page itself holds what is typed and whether a password is on show; only the selected account
 * is kept here. prepare wipes the passwords, so tellPassword has to come after it.
 */
import type { StaffAccount } from '../../shared/requests/service/consoles/staff';

export type Part = <Found extends HTMLElement = HTMLInputElement>(name: string) => Found;

/** A new account, or one that is changed; and a password that was just made, which is told once. */
export class AccountForm {
  /**
   * undefined while the form is for a new account.
   */
  selected: StaffAccount | undefined;

  constructor(private readonly part: Part) {}

  prepare(account?: StaffAccount): void {
    const { part } = this;
    this.selected = account;
    this.wipe();
    part('title').textContent = account ? `Edit ${account.username}` : 'Create an account';
    part('username').value = account?.username ?? '';
    part('username').readOnly = !!account;
    part('name').value = account?.name ?? '';
    // Only a missing account falls back to ticked; a disabled one has false, which ?? keeps.
    part('active').checked = account?.active ?? true;
    part('create-password-label').hidden = !!account;
    part('create-hint').hidden = !!account;
    part('password-section').hidden = !account;
    part('save').textContent = account ? 'Save account' : 'Create account';
  }

  /** Leaves no password on the page. */
  wipe(): void {
    for (const name of ['create-password', 'reset-password', 'one-time']) this.part(name).value = '';
    this.part('secret-user').textContent = '';
    this.part('secret').hidden = true;
  }

  isPasswordTyped(): boolean {
    return ['create-password', 'reset-password'].some(name => this.part(name).value);
  }

  tellPassword({ name, username }: StaffAccount, password: string): void {
    this.part('one-time').value = password;
    this.part('secret-user').textContent = `${name} · Sign in: ${username}`;
    this.part('secret').hidden = false;
  }

  /**
   * The note's visibility is the only record of this, so wipe resets it too.
   */
  tellsPassword(): boolean {
    return !this.part('secret').hidden;
  }
}
