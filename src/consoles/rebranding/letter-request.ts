import { moduleRequest } from '../../shared/requests/module-request';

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

export const letterRequest = moduleRequest(BASE, 'Could not complete the rebranding request.');
