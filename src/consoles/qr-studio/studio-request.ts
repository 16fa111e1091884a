import type { Studio } from './studio';

/** Asks the service. Whoever chooses another outlet, or leaves, stops it. */
export async function api<Data>({ base, controllers }: Studio, path: string, body?: object): Promise<Data> {
  const stop = new AbortController();
  controllers.add(stop);
  try {
    const reply = await fetch(base + path, {
      method: body ? 'POST' : 'GET',
      credentials: 'same-origin',
      headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
      signal: stop.signal,
      ...(body && { body: JSON.stringify(body) }),
    }).catch(() => null);
    const { data, error } = (await reply?.json().catch(() => null)) ?? {};
    stop.signal.throwIfAborted();
    if (reply?.ok && data) return data;
    if (reply?.status === 401) document.dispatchEvent(new Event('kuvo-qr-auth-required'));
    throw new Error(error?.message || 'Could not load QR artwork data.');
  } finally {
    controllers.delete(stop);
  }
}
