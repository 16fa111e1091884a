/*
 * Turns the bytes of a finished archive into the record that describes it. Hash, version, length
 * and signature all derive from the same bytes, so the archive has to be final before the call;
 * the caller adds only the count of files, the key and the time.
 */
import { createHash, type KeyObject } from 'node:crypto';
import { publicKeyId, signArchive } from './signing';

export interface UiManifest {
  schema: 1;
  version: string;
  created_at: string;
  entry: 'index.html';
  package_url: string;
  sha256: string;
  bytes: number;
  file_count: number;
  signature_algorithm: 'SHA256withRSA';
  signature: string;
  local_database_protocol: 1;
  public_key_id: string;
}

/** Describes one build of the package to the register app, which checks a download against it. */
export function uiManifest(archive: Uint8Array, fileCount: number, key: KeyObject, createdAt: Date): UiManifest {
  const sha256 = createHash('sha256').update(archive).digest('hex');
  // The first 20 of 64 hex digits: the same bytes give the same version, and so the same address
  // below.
  const version = `ui-${sha256.slice(0, 20)}`;
  return {
    schema: 1,
    version,
    created_at: createdAt.toISOString(),
    entry: 'index.html',
    package_url: `/mobile-ui/ui-package.zip?v=${version}`,
    sha256,
    bytes: archive.length,
    file_count: fileCount,
    signature_algorithm: 'SHA256withRSA',
    signature: signArchive(archive, key),
    local_database_protocol: 1,
    public_key_id: publicKeyId(key),
  };
}
