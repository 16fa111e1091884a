const BASE = '/api/zorim/outlets';

/** Resolves with the reply's data. The view tells of every failure itself, that of an ended session too. */
export async function requestOutlets<Data>(path: string, body?: object): Promise<Data> {
  const reply = await fetch(BASE + path, {
    credentials: 'same-origin',
    headers: { Accept: 'application/json', ...(body && { 'Content-Type': 'application/json' }) },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  const content = await reply.json().catch(() => {
    throw new Error('The server could not finish this request. Try again with the same form.');
  });
  if (!reply.ok) throw new Error(content?.error?.message || 'The outlet request failed.');
  return content.data;
}
