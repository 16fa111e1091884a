const BASE = '/api/zorim/rebranding';

export type LetterLanguage = 'id' | 'en';

export interface LetterCopy {
  title: string;
  subtitle: string;
  recipient: string;
  audience: string;
  salutation: string;
  paragraphs: string[];
  closing: string;
}

export interface LetterTemplate {
  copy: Record<LetterLanguage, LetterCopy>;
}

export interface IssuedLetter {
  id: number | string;
  letter_number: string;
  audience_label: string;
  issued_at: number;
  word_available: boolean;
}

/** Its files are opened by plain links. */
export function letterFile(id: IssuedLetter['id'], file: string): string {
  return `${BASE}/letters/${encodeURIComponent(id)}/${file}`;
}

export async function letterRequest<Data>(path: string, body?: object): Promise<Data> {
  const reply = await fetch(BASE + path, {
    credentials: 'same-origin',
    headers: { 'Content-Type': 'application/json' },
    ...(body && { method: 'POST', body: JSON.stringify(body) }),
  });
  const { data, error } = (await reply.json().catch(() => null)) ?? {};
  if (!reply.ok) throw new Error(error?.message || 'Could not complete the rebranding request.');
  return data as Data;
}
