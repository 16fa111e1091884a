import type { Employee, Permissions, Store } from '../../src/shared/records';
import { requireOpenCompany } from './company-access';
import type { Row } from './demo/demo-business';
import { EVERY_PERMISSION, USUAL } from './permissions';
import { secretMatches } from './secrets';
import { ServiceError } from './service-error';
import type { OpenSignIn, SignIn, SignIns } from './sign-ins';
import type { Records } from './store/records';

export interface UserRow extends Row, Omit<Employee, 'public_id' | 'active' | 'has_pos_pin'> {
  email: string;
  company_id: number;
  password_hash: string;
  pos_pin_hash: string | null;
  /** The password came from somebody else; nothing works until the person has chosen one. */
  password_change_required?: boolean;
  /** How many passwords others have issued. */
  temporary_password_version?: number;
  /** Another one, for the operators' console. */
  console_password_hash?: string;
  console_password_time?: number;
  public_id?: string;
  phone?: string;
  active?: boolean;
  /** Nobody has shown yet that the address is theirs. */
  email_unverified?: boolean;
  in_use_at_store_id?: number | null;
}

/** Who sends a request, where they work and what they may do. */
export interface Account {
  user: UserRow;
  signIn: SignIn;
  stores: (Store & Row)[];
  permissions: Permissions;
}

export class Accounts {
  constructor(
    private readonly records: Records,
    readonly signIns: SignIns,
  ) {}

  /** By e-mail address or phone number. */
  find(login: string): UserRow | undefined {
    const where = login.includes('@') ? { email: login.trim().toLowerCase() } : {};
    const found = this.records.list<UserRow>('users', { where }).filter(row => isActive(row) && isLoginOf(row, login));
    // A telephone number belongs to whoever has confirmed their address, and until then to the last one who gave it.
    return found.find(row => !row.email_unverified) ?? found.at(-1);
  }

  async withPassword(login: string, password: string): Promise<UserRow> {
    const user = this.find(login);
    if (!user || !(await secretMatches(password, user.password_hash)))
      throw new ServiceError(401, 'INVALID_CREDENTIALS', 'The email, phone number or password is not right.');
    return user;
  }

  /** Returns the token of the new sign-in. An account sells on one register at a time. */
  signIn(user: UserRow, device: string | null, replacedSession?: number): string {
    if (!isOperator(user)) requireOpenCompany(this.records, user.company_id);
    if (replacedSession) this.release(user, replacedSession);
    const elsewhere = this.recoveriesOf(user, device);
    if (elsewhere.length)
      throw new ServiceError(409, 'POS_ACCOUNT_IN_USE', 'This account works on another register.', elsewhere);
    const stores = this.storesOf(user);
    return this.signIns.begin({
      user_id: user.id,
      selected_store_id: stores.length === 1 ? stores[0]!.id : null,
      device_id: device,
    });
  }

  /** Read afresh for every request: a right that is taken away ends at once. */
  accountOf(token: string | undefined): Account | undefined {
    const signIn = this.signIns.find(token);
    const user = signIn && !signIn.replaced && this.records.get<UserRow>('users', signIn.user_id);
    if (!user || !isActive(user)) return undefined;
    return { user, signIn, stores: this.storesOf(user), permissions: this.permissionsOf(user) };
  }

  /** The account of a request that needs one. */
  requireAccount(token: string | undefined): Account {
    const account = this.accountOf(token);
    if (account) return account;
    if (this.signIns.find(token)?.replaced)
      throw new ServiceError(401, 'POS_ACCOUNT_IN_USE', 'This account went on to another register.');
    throw new ServiceError(401, 'AUTH_REQUIRED', 'Sign in to go on.');
  }

  private release(user: UserRow, session: number): void {
    if (session === demoSession(user)?.session_id) this.records.change('users', user, { in_use_at_store_id: null });
    else if (this.signIns.onRegisters(user.id).some(({ session_id }) => session_id === session))
      this.signIns.replace(session);
  }

  /** What the page offers to release. */
  private recoveriesOf({ id }: UserRow, device: string | null): object[] {
    const user = this.records.get<UserRow>('users', id)!;
    const others = device ? this.signIns.onRegisters(id).filter(({ device_id }) => device_id !== device) : [];
    return [demoSession(user) ?? [], others].flat().map(({ session_id, selected_store_id }) => ({
      code: 'POS_SESSION_RECOVERY',
      session_id,
      store_name: this.records.get('stores', selected_store_id ?? 0)?.name ?? '',
    }));
  }

  private storesOf(user: UserRow): (Store & Row)[] {
    const company = isOperator(user) ? undefined : user.company_id;
    const brandOf = (store: Row) => this.records.get('companies', store.company_id ?? 0)?.brand_name as string;
    const stores = this.records
      .list<Store & Row>('stores', { company })
      .map(store => ({ brand_name: brandOf(store), ...store }));
    return user.store_ids?.length ? stores.filter(store => user.store_ids!.includes(store.id)) : stores;
  }

  /** A profile that is gone or inactive denies everything; who has none does the usual work of the base role. */
  permissionsOf(user: UserRow): Permissions {
    if (user.role === 'admin_store' || isOperator(user)) return EVERY_PERMISSION;
    if (!user.role_profile_id) return USUAL[user.role] ?? {};
    const profile = this.records.get('roles', user.role_profile_id);
    return profile && isActive(profile) ? (JSON.parse(String(profile.permissions_json)) as Permissions) : {};
  }
}

/** A register that exists only in the demo business holds this account. */
function demoSession(user: UserRow): Pick<OpenSignIn, 'session_id' | 'selected_store_id'> | undefined {
  return user.in_use_at_store_id ? { session_id: user.id, selected_store_id: user.in_use_at_store_id } : undefined;
}

/** People, outlets and tables are, unless they say otherwise. */
export function isActive({ active }: Row): boolean {
  return active !== false && active !== 0;
}

export function isOperator({ role }: Partial<Pick<UserRow, 'role'>>): boolean {
  return role === 'admin_it_provider' || role === 'admin_operation_provider';
}

export function publicIdOf({ id, public_id }: Pick<UserRow, 'id' | 'public_id'>): string {
  return public_id ?? `user-${id}`;
}

function isLoginOf(user: UserRow, login: string): boolean {
  if (login.includes('@')) return user.email.toLowerCase() === login.trim().toLowerCase();
  const phone = phoneDigits(login);
  return phone !== '' && phoneDigits(String(user.phone ?? '')) === phone;
}

/** "+62 812", "62812" and "0812" are one number. */
function phoneDigits(phone: string): string {
  return phone.replace(/\D/g, '').replace(/^(62|0)/, '');
}
