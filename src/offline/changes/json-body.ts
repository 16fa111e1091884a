import { deepCopy } from '../../shared/deep-copy';
import type { Fields } from './change';

/** A request's body as a record of its own: it can wait, and gain fields, without the caller noticing. */
export function offlineJsonBody({ body }: { body?: unknown }): Fields {
  if (body === undefined || body === null || body === '') return {};
  if (body instanceof FormData) throw new Error('File uploads need a live connection.');
  const value: unknown = typeof body === 'string' ? JSON.parse(body) : body;
  if (typeof value !== 'object' || value === null || Array.isArray(value))
    throw new Error('Offline operations require a JSON object.');
  return deepCopy(value) as Fields;
}
