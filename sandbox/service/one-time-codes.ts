import { randomInt } from 'node:crypto';
import { tokenDigest } from './secrets';
import { ServiceError } from './service-error';
import type { KeyedValues } from './store/keyed-values';

/** What a code is good for; one for signing in opens no new password. */
export type CodePurpose = 'sign-in' | 'new-password' | 'membership';

interface SentCode {
  digest: string;
  expires: number;
  tries: number;
}

const CODES = 'one-time-code';
const VALID_MS = 10 * 60_000;
const TRIES = 5;

/** Six-digit codes that people get by e-mail. */
export class OneTimeCodes {
  constructor(
    private readonly values: KeyedValues,
    private readonly now: () => number,
  ) {}

  /** Makes a code for an account, or for an address; one sent earlier no longer works. */
  create(purpose: CodePurpose, owner: number | string): string {
    const code = String(randomInt(1_000_000)).padStart(6, '0');
    const sent: SentCode = { digest: tokenDigest(code), expires: this.now() + VALID_MS, tries: TRIES };
    this.values.set(CODES, `${purpose} ${owner}`, sent);
    return code;
  }

  /** Takes the code, once. Guessing ends after a few tries. */
  redeem(purpose: CodePurpose, owner: number | string | undefined, code: string): void {
    const key = `${purpose} ${owner}`;
    const sent = this.values.get<SentCode>(CODES, key);
    if (sent) this.values.set(CODES, key, { ...sent, tries: sent.tries - 1 });
    if (!sent || sent.tries <= 0 || sent.expires < this.now() || sent.digest !== tokenDigest(code))
      throw new ServiceError(400, 'INVALID_OTP', 'This code is not right or no longer valid. Ask for a new one.');
    this.values.remove(CODES, key);
  }
}
