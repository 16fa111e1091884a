import { randomUUID } from 'node:crypto';
import type { IssuedCode, PairingRecord } from '../../../../../src/shared/requests/service/migration/direct';
import { newToken, tokenDigest } from '../../../secrets';
import type { Service } from '../../../service';
import { ServiceError } from '../../../service-error';

const CODES = 'migration2-codes';
const LIFETIME = 24 * 3_600_000;

interface StoredCode {
  /** The public half of the code, which alone opens nothing. */
  pair: string;
  issued: number;
  expires: number;
  ended?: { time: number; isRevoked: boolean };
}

/** From when on a code opens nothing, and why. */
export interface Refusal {
  time: number;
  code: string;
  message: string;
}

/** What lets a PC send to this installation. Only a digest of each code is kept. */
export class PairingCodes {
  constructor(private readonly service: Service) {}

  /** The newest first. */
  list(): PairingRecord[] {
    return this.newest().map(([, { pair, expires, ended }]) => ({ id: pair, revoked: !!ended?.isRevoked, expires }));
  }

  issue(pair: string = randomUUID()): IssuedCode {
    const { values, now } = this.service;
    const pairing_code = `MIG2.${pair}.${newToken()}`;
    const issued = now();
    const code: StoredCode = { pair, issued, expires: issued + LIFETIME };
    values.set(CODES, tokenDigest(pairing_code), code);
    return { pairing_code, expires: code.expires };
  }

  /** The same pair gets another code; the one before opens nothing any more. */
  rotate(pair: string): IssuedCode {
    this.end(pair, false);
    return this.issue(pair);
  }

  revoke(pair: string): void {
    this.end(pair, true);
  }

  /** By the digest of a code; every code ends some time. */
  refusalOf(digest: string): Refusal {
    const code = this.service.values.get<StoredCode>(CODES, digest);
    const [time, reason, text] = !code
      ? [0, 'UNKNOWN', 'Production does not know this pairing code']
      : code.ended && code.ended.time < code.expires
        ? code.ended.isRevoked
          ? [code.ended.time, 'REVOKED', 'This pairing code was revoked on production']
          : [code.ended.time, 'REPLACED', 'This pairing code was replaced by a newer one on production']
        : [code.expires, 'EXPIRED', 'This pairing code has expired'];
    const message = `${text}. Paste a fresh one into Receiver pairing code, then press Resume / retry: saved chunks are kept.`;
    return { time: time as number, code: `MIGRATION2_PAIRING_${reason}`, message };
  }

  private end(pair: string, isRevoked: boolean): void {
    const found = this.newest().find(([, code]) => code.pair === pair);
    if (!found || found[1].ended?.isRevoked)
      throw new ServiceError(409, 'MIGRATION2_PAIRING_ENDED', 'This pairing code no longer stands. Create a new one.');
    const [digest, code] = found;
    this.service.values.set(CODES, digest, { ...code, ended: { time: this.service.now(), isRevoked } });
  }

  /** The last code of each pair. */
  private newest(): [digest: string, code: StoredCode][] {
    const codes = this.service.values.entries<StoredCode>(CODES);
    const standing = codes.filter(([, { ended }]) => !ended || ended.isRevoked);
    return standing.sort(([, one], [, other]) => other.issued - one.issued);
  }
}
