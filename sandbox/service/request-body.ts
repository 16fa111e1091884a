import type { Context } from 'hono';
import { ServiceError } from './service-error';
import type { Fields } from './store/records';

/** The fields of a JSON or form body. */
export async function bodyFields(c: Context): Promise<Fields> {
  if (/^(application\/x-www-form-urlencoded|multipart\/form-data)/i.test(c.req.header('Content-Type') ?? ''))
    return c.req.parseBody();
  return jsonFields(c);
}

/** The fields of a JSON body, whatever its content type says: curl calls everything a form. */
export async function jsonFields(c: Context): Promise<Fields> {
  const text = await c.req.text();
  try {
    const body: unknown = text ? JSON.parse(text) : {};
    if (body && typeof body === 'object' && !Array.isArray(body)) return body as Fields;
  } catch {}
  throw new ServiceError(400, 'INVALID_BODY', 'The request body must be a JSON object.');
}
