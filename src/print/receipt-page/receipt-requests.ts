/** A request of the receipt page; with a body it writes. Fails with the service's reason. */
export async function receiptRequest<Reply = unknown>(address: string, body?: object): Promise<Reply> {
  const reply = await fetch(address, {
    method: body ? 'POST' : 'GET',
    credentials: 'same-origin',
    headers: { 'Content-Type': 'application/json' },
    ...(body && { body: JSON.stringify(body) }),
  });
  const answer = await reply.json().catch(() => ({}));
  if (!reply.ok) throw new Error(answer.error?.message || 'Request failed.');
  return answer as Reply;
}
