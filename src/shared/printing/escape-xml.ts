import type { Markup } from '../page/html';

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&apos;' };

/** What no XML may hold, not even escaped: one pasted control character would make the whole picture unreadable. */
const FORBIDDEN = /[^\t\n\r\u{20}-\u{d7ff}\u{e000}-\u{fffd}\u{10000}-\u{10ffff}]/gu;

/** Any value as text for a picture that is read as XML. */
export function escapeXml(value: unknown): Markup {
  const text = String(value ?? '').replace(FORBIDDEN, '');
  return text.replace(/[&<>"']/g, character => ESCAPES[character]!) as Markup;
}
