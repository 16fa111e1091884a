/** Open letters to all companies, signed and in two languages. */
export interface LetterRequests {
  'GET /api/zorim/rebranding/template': { reply: { data: LetterTemplate } };
  'GET /api/zorim/rebranding/letters': { query: 'q'; reply: { data: IssuedLetter[] } };
  'POST /api/zorim/rebranding/letters': {
    sent: {
      signatory_name: string;
      title_id: string;
      title_en: string;
      confirm_signature: boolean;
      admin_password: string;
      /** A repeated one issues no second letter. */
      request_id: string;
    };
    reply: { data: IssuedLetter };
  };
  /** "pdf" or "word"; with `download=1` the browser saves it. */
  'GET /api/zorim/rebranding/letters/{id}/{file}': { query: 'download'; reply: Blob };
}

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
