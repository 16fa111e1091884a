import { carryChange } from '../../shared/carry-change';
import type { StoredMutation } from '../../shared/records';
import type { api } from '../../shell/request/request';

const READ_MS = 6500;

/**
 * Settings that are stored as one document wait with all that they said when they were changed. What was changed is laid over
 * the document as the service has it by now, so that nothing is taken back that others have stored meanwhile.
 */
export async function overNewest(entry: StoredMutation, request: typeof api): Promise<StoredMutation> {
  const { path, body } = entry.request;
  const before = entry.optimistic?.before as Record<string, unknown> | undefined;
  if (!before) return entry;
  const url = `${path.split('?')[0]}?store_id=${entry.storeId}`;
  const options = { offlineReplay: true, cache: 'no-store', timeoutMs: READ_MS } as const;
  const { data } = await request<{ data: Record<string, unknown> | null }>(url, options);
  const parts = Object.keys(body).filter(name => name in before && data?.[name] !== undefined);
  const carried = parts.map(name => [name, carryChange(before[name], body[name], data![name])]);
  return { ...entry, request: { ...entry.request, body: { ...body, ...Object.fromEntries(carried) } } };
}
