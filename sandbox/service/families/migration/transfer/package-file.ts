import { createCipheriv, createDecipheriv, randomBytes, scrypt } from 'node:crypto';
import { promisify } from 'node:util';
import type { StoredRun } from '../runs/run-record';

/** What a package says of its run. The rows follow from the old companies, as everywhere here. */
export interface PackageContent {
  run_public_id: string;
  root_public_id: string;
  scope: StoredRun['scope'];
  /** When the rows were counted. */
  count_time: number;
}

const MARK = Buffer.from('KUVOMIG1');
const [SALT, IV, TAG] = [16, 12, 16];
const HEAD = MARK.length + SALT + IV;
const CIPHER = 'aes-256-gcm';
const derive = promisify<string, Buffer, number, Buffer>(scrypt);

/** Mark, salt and IV, then the content; the tag at the end stands for all of it. */
export async function sealPackage(content: PackageContent, secret: string): Promise<Buffer> {
  const [salt, iv] = [randomBytes(SALT), randomBytes(IV)];
  const head = Buffer.concat([MARK, salt, iv]);
  const cipher = createCipheriv(CIPHER, await derive(secret, salt, 32), iv, { authTagLength: TAG }).setAAD(head);
  const sealed = [cipher.update(JSON.stringify(content)), cipher.final()];
  return Buffer.concat([head, ...sealed, cipher.getAuthTag()]);
}

/** Nothing for a file that was changed, cut or sealed with another key, or is no package at all. */
export async function openPackage(file: Buffer, secret: string): Promise<PackageContent | undefined> {
  if (file.length < HEAD + TAG || !file.subarray(0, MARK.length).equals(MARK)) return undefined;
  const head = file.subarray(0, HEAD);
  const key = await derive(secret, head.subarray(MARK.length, MARK.length + SALT), 32);
  const decipher = createDecipheriv(CIPHER, key, head.subarray(-IV), { authTagLength: TAG })
    .setAAD(head)
    .setAuthTag(file.subarray(-TAG));
  const content = decipher.update(file.subarray(HEAD, -TAG));
  try {
    return JSON.parse(Buffer.concat([content, decipher.final()]).toString());
  } catch {
    return undefined;
  }
}
