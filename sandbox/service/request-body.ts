import type { Context } from 'hono';
import type { QueryOf, ServiceRequest } from '../../src/shared/requests/service';
import type { Received } from './routes';
import { ServiceError } from './service-error';
import type { Fields } from './store/records';

/** The fields of a JSON or form body, by the names that the contract gives them. */
export async function bodyFields<Request = unknown>(
  c: Pick<Context, 'req'> & { asked?: Request },
): Promise<Received<Request>> {
  const isForm = /^(application\/x-www-form-urlencoded|multipart\/form-data)/i;
  const fields = isForm.test(c.req.header('Content-Type') ?? '') ? await c.req.parseBody() : await jsonFields(c);
  return fields as Received<Request>;
}

/** What the address asks for, by the names that the contract gives it. */
export function queryOf<Request extends ServiceRequest>(
  c: Pick<Context, 'req'> & { asked?: Request },
): { [Name in QueryOf<Request>]?: string } {
  return c.req.query() as { [Name in QueryOf<Request>]?: string };
}

/** The fields of a JSON body, whatever its content type says: curl calls everything a form. */
export async function jsonFields(c: Pick<Context, 'req'>): Promise<Fields> {
  const text = await c.req.text();
  try {
    const body: unknown = text ? JSON.parse(text) : {};
    if (body && typeof body === 'object' && !Array.isArray(body)) return body as Fields;
  } catch {}
  throw new ServiceError(400, 'INVALID_BODY', 'The request body must be a JSON object.');
}
