/** The small request of a view with a script of its own: never an old copy, and the service's own words on failure. */
export function moduleRequest(base: string, failure: string) {
  return async <Data>(path: string, body?: object, signal?: AbortSignal): Promise<Data> => {
    const reply = await fetch(base + path, {
      credentials: 'same-origin',
      cache: 'no-store',
      headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
      ...(body && { method: 'POST', body: JSON.stringify(body) }),
      ...(signal && { signal }),
    });
    const { data, error } = (await reply.json().catch(() => null)) ?? {};
    if (!reply.ok) throw new Error(error?.message || failure);
    return data as Data;
  };
}
