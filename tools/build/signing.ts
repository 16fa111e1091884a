/*
 * Supplies the private key of the package and signs the archive with it. `signingKey` reads the
 * file that the setting names, or else the development key, and the other two functions work with
 * the key they are given.
 */
import { createHash, createPrivateKey, createPublicKey, generateKeyPairSync, type KeyObject, sign } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

const DEVELOPMENT_KEY = '.keys/ui-package.pem';

/** The key of the setting, or a development key that is made on the first build and stays out of git. */
export function signingKey(setting: string | undefined): KeyObject {
  if (setting) {
    if (!existsSync(setting)) throw new Error(`KUVO_SIGNING_KEY names ${setting}, but there is no such file.`);
    return createPrivateKey(readFileSync(setting));
  }
  if (!existsSync(DEVELOPMENT_KEY)) {
    const { privateKey } = generateKeyPairSync('rsa', { modulusLength: 3072 });
    mkdirSync(dirname(DEVELOPMENT_KEY), { recursive: true });
    // The mode lets just the owner read and write the file.
    writeFileSync(DEVELOPMENT_KEY, privateKey.export({ type: 'pkcs8', format: 'pem' }), { mode: 0o600 });
  }
  return createPrivateKey(readFileSync(DEVELOPMENT_KEY));
}

export function signArchive(archive: Uint8Array, key: KeyObject): string {
  return sign('sha256', archive, key).toString('base64');
}

export function publicKeyId(key: KeyObject): string {
  // The public half is derived from the given key, so the id can be worked out from either half.
  const publicKey = createPublicKey(key).export({ type: 'spki', format: 'der' });
  return createHash('sha256').update(publicKey).digest('hex').slice(0, 16);
}
