/** Fetches a file of a report. Why there is none, the service says; `refusal` is for when it doesn't. */
export async function fetchFile(address: string, refusal: string): Promise<{ file: Blob; name?: string | undefined }> {
  const reply = await fetch(address, { credentials: 'same-origin' });
  const refused = (message?: string) => Object.assign(new Error(message || refusal), { status: reply.status });
  if (!reply.ok) {
    const body = (await reply.json().catch(() => null)) as { error?: { message?: string }; message?: string } | null;
    throw refused(body?.error?.message ?? body?.message);
  }
  const file = await reply.blob();
  if (!file.size) throw refused();
  const [, name] = /filename="([^"]+)"/.exec(reply.headers.get('content-disposition') ?? '') ?? [];
  return { file, name };
}
