import type { Context } from 'hono';
import type { Row } from './demo/demo-business';
import type { KeptRow } from './rows/collections';
import { tokenDigest } from './secrets';
import type { Service } from './service';
import { ServiceError } from './service-error';

/** What lets another system read a company's data. */
interface IntegrationKey extends Row {
  company_id: number;
  active: boolean;
  scopes: string[];
  expires_time?: number | null;
  last_used_time?: number;
  token_digest: string | null;
}

const KEYS = 'integration-keys';

/** The key of a request, which must be valid and allow what is asked for. */
export function requireKey({ records, now }: Service, c: Context, scope: string): IntegrationKey {
  const [, secret = ''] = /^Bearer\s+(\S+)$/i.exec(c.req.header('Authorization') ?? '') ?? [];
  const key = records.first<IntegrationKey>(KEYS, { where: { token_digest: tokenDigest(secret), active: true } });
  if (!key || (key.expires_time && key.expires_time <= now()))
    throw new ServiceError(401, 'INVALID_API_KEY', 'This API key is not valid. Check it, or ask for a new one.');
  if (!key.scopes.includes(scope))
    throw new ServiceError(403, 'SCOPE_REQUIRED', `This API key does not have the scope ${scope}.`);
  return records.change(KEYS, key, { last_used_time: now() }) as IntegrationKey;
}

export function withoutSecrets(
  _service: Service,
  keys: (KeptRow<'integration-keys'> & Partial<Pick<IntegrationKey, 'token_digest'>>)[],
): KeptRow<'integration-keys'>[] {
  return keys.map(({ token_digest: _kept, ...key }) => key);
}
