import { createHash, randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const derive = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);
const KEY_BYTES = 32;
const COST = 16_384;

/** For secrets that anybody may read in the start message: twenty of them must not hold up the start. */
export const OPEN_SECRET_COST = 2;

export async function hashSecret(secret: string, cost = COST): Promise<string> {
  const salt = randomBytes(16);
  const key = await derive(secret, salt, KEY_BYTES, { cost });
  return [salt.toString('hex'), key.toString('hex'), cost].join(':');
}

export async function secretMatches(secret: string, hash: string): Promise<boolean> {
  const [salt = '', key = '', cost = COST] = hash.split(':');
  const expected = Buffer.from(key, 'hex');
  const given = await derive(secret, Buffer.from(salt, 'hex'), KEY_BYTES, { cost: Number(cost) });
  return expected.length === given.length && timingSafeEqual(expected, given);
}

export function newToken(): string {
  return randomBytes(32).toString('base64url');
}

/** Tokens are long and random, so that a plain digest is enough to keep them by. */
export function tokenDigest(token: string): string {
  return createHash('sha256').update(token).digest('hex');
}
