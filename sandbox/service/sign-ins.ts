import { newToken, tokenDigest } from './secrets';
import type { KeyedValues } from './store/keyed-values';

/** What a sign-in remembers. */
export interface SignIn {
  user_id: number;
  selected_store_id: number | null;
  /** The Android register that signed in. */
  device_id: string | null;
  /** The account has since gone on to another register. */
  replaced?: boolean;
  begin_time?: number;
}

export const SIGN_IN_LASTS = 30 * 24 * 3_600_000;

export interface OpenSignIn extends SignIn {
  session_id: number;
}

const SIGN_INS = 'sign-in';

/** Who is signed in. Only the browser's cookie holds the token itself. */
export class SignIns {
  constructor(private readonly values: KeyedValues) {}

  /** Returns the token that stands for the new sign-in. */
  begin(signIn: SignIn): string {
    const token = newToken();
    this.values.set(SIGN_INS, tokenDigest(token), { ...signIn, begin_time: Date.now() });
    return token;
  }

  find(token: string | undefined): SignIn | undefined {
    return token ? this.values.get<SignIn>(SIGN_INS, tokenDigest(token)) : undefined;
  }

  selectStore(token: string, selected_store_id: number): void {
    this.values.set(SIGN_INS, tokenDigest(token), { ...this.find(token), selected_store_id });
  }

  end(token: string): void {
    this.values.remove(SIGN_INS, tokenDigest(token));
  }

  /** Says how many there were. */
  endAllOf(userId: number): number {
    const own = this.values.entries<SignIn>(SIGN_INS).filter(([, { user_id }]) => user_id === userId);
    for (const [key] of own) this.values.remove(SIGN_INS, key);
    return own.length;
  }

  endSession(sessionId: number): void {
    for (const [key] of this.values.entries<SignIn>(SIGN_INS))
      if (sessionIdOf(key) === sessionId) this.values.remove(SIGN_INS, key);
  }

  /** On registers and in browsers. */
  openOf(userId: number): OpenSignIn[] {
    return this.values
      .entries<SignIn>(SIGN_INS)
      .filter(([, signIn]) => signIn.user_id === userId && !signIn.replaced)
      .map(([key, signIn]) => ({ ...signIn, session_id: sessionIdOf(key) }));
  }

  onRegisters(userId: number): OpenSignIn[] {
    return this.openOf(userId).filter(({ device_id }) => device_id);
  }

  sessionId(token: string): number {
    return sessionIdOf(tokenDigest(token));
  }

  /** The register that held it hears of it with its next request. */
  replace(sessionId: number): void {
    for (const [key, signIn] of this.values.entries<SignIn>(SIGN_INS))
      if (sessionIdOf(key) === sessionId) this.values.set(SIGN_INS, key, { ...signIn, replaced: true });
  }
}

/** A number that pages can hold exactly. */
function sessionIdOf(key: string): number {
  return Number.parseInt(key.slice(0, 13), 16);
}
