import { randomBytes } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

const SETTING = 'NALVO_MIGRATION_TRANSFER_SECRET';
const DEVELOPMENT_KEY = '.keys/migration-transfer.key';

export function transferKey(): string | undefined {
  return process.env[SETTING] || undefined;
}

/** Without the setting, a key is made on the first start and stays out of git. */
export function provideTransferKey(): void {
  if (transferKey()) return;
  if (!existsSync(DEVELOPMENT_KEY)) {
    mkdirSync(dirname(DEVELOPMENT_KEY), { recursive: true });
    writeFileSync(DEVELOPMENT_KEY, randomBytes(32).toString('base64url'), { mode: 0o600 });
  }
  process.env[SETTING] = readFileSync(DEVELOPMENT_KEY, 'utf8');
}
