import type { Permissions, Store } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import { EVERY_PERMISSION } from './permissions';
import { newToken, secretMatches, tokenDigest } from './secrets';
import { ServiceError } from './service-error';
import type { KeyedValues } from './store/keyed-values';
import type { Records } from './store/records';

export interface UserRow extends Row {
  name: string;
  email: string;
  role: string;
  company_id: number;
  password_hash: string;
  pos_pin_hash: string | null;
  store_ids?: number[];
  role_profile_id?: number | null;
  /** The password came from somebody else; nothing works until the person has chosen one. */
  password_change_required?: boolean;
}

/** What a sign-in remembers. */
export interface SignIn {
  user_id: number;
  selected_store_id: number | null;
  /** The Android register that signed in. */
  device_id: string | null;
}

/** Who sends a request, where they work and what they may do. */
export interface Account {
  user: UserRow;
  signIn: SignIn;
  stores: (Store & Row)[];
  permissions: Permissions;
}

const SIGN_INS = 'sign-in';

export class Accounts {
  constructor(
    private readonly records: Records,
    private readonly values: KeyedValues,
  ) {}

  /** Checks the password and returns the token of a new sign-in. */
  async signIn(login: string, password: string, device: string | null): Promise<{ token: string; user: UserRow }> {
    const user = this.records.list<UserRow>('users').find(row => isActive(row) && isLoginOf(row, login));
    if (!user || !(await secretMatches(password, user.password_hash)))
      throw new ServiceError(401, 'INVALID_CREDENTIALS', 'The email, phone number or password is not right.');
    const stores = this.storesOf(user);
    const token = newToken();
    const signIn: SignIn = {
      user_id: user.id,
      selected_store_id: stores.length === 1 ? stores[0]!.id : null,
      device_id: device,
    };
    this.values.set(SIGN_INS, tokenDigest(token), signIn);
    return { token, user };
  }

  signOut(token: string): void {
    this.values.remove(SIGN_INS, tokenDigest(token));
  }

  /** Read afresh for every request: a right that is taken away ends at once. */
  accountOf(token: string | undefined): Account | undefined {
    const signIn = token && this.values.get<SignIn>(SIGN_INS, tokenDigest(token));
    const user = signIn && this.records.get<UserRow>('users', signIn.user_id);
    if (!user || !isActive(user)) return undefined;
    return { user, signIn, stores: this.storesOf(user), permissions: this.permissionsOf(user) };
  }

  private storesOf(user: UserRow): (Store & Row)[] {
    const company = isOperator(user) ? undefined : user.company_id;
    const stores = this.records.list<Store & Row>('stores', { company });
    return user.store_ids?.length ? stores.filter(store => user.store_ids!.includes(store.id)) : stores;
  }

  /** A missing or inactive profile denies everything. */
  private permissionsOf(user: UserRow): Permissions {
    if (user.role === 'admin_store' || isOperator(user)) return EVERY_PERMISSION;
    const profile = user.role_profile_id && this.records.get('roles', user.role_profile_id);
    return profile && isActive(profile) ? (JSON.parse(String(profile.permissions_json)) as Permissions) : {};
  }
}

function isActive({ active }: Row): boolean {
  return active !== false && active !== 0;
}

export function isOperator(user: UserRow): boolean {
  return user.role === 'admin_it_provider' || user.role === 'admin_operation_provider';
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
