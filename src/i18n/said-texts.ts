import type { Language } from './languages';

/** The English behind a text; or how it reads in a language, where that is a table's own matter. */
export type Origin = string | ((language: Language) => string | undefined);
export type SaidTexts = ReadonlyMap<string, Origin>;

/** Who draws without end in a page that isn't watched must not fill the memory. */
const MOST = 10_000;

let latest = new Map<string, Origin>();

/**
 * A script has asked for a text and puts it into the page itself. The same word can come from several English ones, or from
 * a table that the dictionaries don't know, so where it came from has to be known when the language changes.
 */
export function noteSaidText(text: string, origin: Origin): void {
  if (latest.size >= MOST) latest = new Map();
  latest.set(text, origin);
}

/** A text that was asked for although it was translated already: it keeps the origin that it has. */
export function noteSaidAgain(text: string, origin: Origin): void {
  if (!latest.has(text)) noteSaidText(text, origin);
}

/** What was said since the last call: it belongs to what was drawn meanwhile, and to nothing else on the page. */
export function takeSaidTexts(): SaidTexts | undefined {
  if (!latest.size) return undefined;
  const taken = latest;
  latest = new Map();
  return taken;
}
