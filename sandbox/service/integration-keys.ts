import type { Context } from 'hono';
import type { IntegrationKey } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import { tokenDigest } from './secrets';
import type { Service } from './service';
import { ServiceError } from './service-error';

/** What lets another system read a company's data. */
type KeyRow = Row & IntegrationKey & { company_id: number; token_digest: string | null };

const KEYS = 'integration-keys';

/** The key of a request, which must be valid and allow what is asked for. */
export function requireKey({ records, now }: Service, c: Context, scope: string): KeyRow {
  const [, secret = ''] = /^Bearer\s+(\S+)$/i.exec(c.req.header('Authorization') ?? '') ?? [];
  const key = records.first<KeyRow>(KEYS, { where: { token_digest: tokenDigest(secret), active: true } });
  if (!key || (key.expires_time && key.expires_time <= now()))
    throw new ServiceError(401, 'INVALID_API_KEY', 'This API key is not valid. Check it, or ask for a new one.');
  if (!key.scopes.includes(scope))
    throw new ServiceError(403, 'SCOPE_REQUIRED', `This API key does not have the scope ${scope}.`);
  return records.change(KEYS, key, { last_used_time: now() }) as KeyRow;
}

/** Secrets stay here. */
export function keysOf({ records }: Service, company: number): IntegrationKey[] {
  return records.list<KeyRow>(KEYS, { company }).map(({ token_digest: _kept, ...key }) => key);
}
