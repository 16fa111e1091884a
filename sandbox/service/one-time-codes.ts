import { randomInt } from 'node:crypto';
import { tokenDigest } from './secrets';
import { ServiceError } from './service-error';
import type { KeyedValues } from './store/keyed-values';

/** What a code is good for; one for signing in opens no new password. */
export type CodePurpose = 'sign-in' | 'new-password' | 'membership';

/** What an address has got and tried lately. */
interface Owner {
  codes: { digest: string; expires: number }[];
  /** When a wrong one was typed. */
  misses: number[];
}

const CODES = 'one-time-code';
const VALID_MS = 10 * 60_000;
/** So many are on their way at a time. */
const MOST = 3;
const HOUR_MS = 60 * 60_000;
const MISSES_AN_HOUR = 10;

/** Six-digit codes that people get by e-mail. */
export class OneTimeCodes {
  constructor(
    private readonly values: KeyedValues,
    private readonly now: () => number,
  ) {}

  /** Makes a code for an account, or for an address. Nothing if enough were sent that still work. */
  create(purpose: CodePurpose, owner: number | string): string | undefined {
    const key = `${purpose} ${owner}`;
    const { codes, misses } = this.lately(key);
    if (codes.length >= MOST) return undefined;
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const sent = { digest: tokenDigest(code), expires: this.now() + VALID_MS };
    this.values.set(CODES, key, { codes: [...codes, sent], misses });
    return code;
  }

  /** Takes the code, once. Guessing ends after a few tries, however many codes are asked for. */
  redeem(purpose: CodePurpose, owner: number | string, code: string): void {
    const key = `${purpose} ${owner}`;
    const { codes, misses } = this.lately(key);
    if (misses.length >= MISSES_AN_HOUR)
      throw new ServiceError(400, 'INVALID_OTP', 'Too many wrong codes. Try again in an hour.');
    if (!codes.some(({ digest }) => digest === tokenDigest(code))) {
      this.values.set(CODES, key, { codes, misses: [...misses, this.now()] });
      throw new ServiceError(400, 'INVALID_OTP', 'This code is not right or no longer valid. Ask for a new one.');
    }
    this.values.remove(CODES, key);
  }

  private lately(key: string): Owner {
    const { codes = [], misses = [] } = this.values.get<Partial<Owner>>(CODES, key) ?? {};
    const now = this.now();
    return {
      codes: codes.filter(({ expires }) => expires > now),
      misses: misses.filter(time => time > now - HOUR_MS),
    };
  }
}
