import type { Language } from './languages';
import { hasWords, isEnglishSource, joined, language, sourceOf, translated } from './translation';

/** How a text reads in a language; nothing where its table lacks that. */
export type OwnText = (language: Language) => string | undefined;
export type OwnTexts = ReadonlyMap<string, OwnText>;

let latest = new Map<string, OwnText>();

/**
 * A script has put a text into the page from a table of its own. The dictionaries don't have it, or mean something else by
 * the same English word, so the page has to ask that table again when the language changes.
 */
export function noteOwnText(text: string, inLanguage: OwnText): void {
  latest.set(text, inLanguage);
}

/** What was noted since the last call: it belongs to what was drawn meanwhile, and to nothing else on the page. */
export function takeOwnTexts(): OwnTexts | undefined {
  if (!latest.size) return undefined;
  const taken = latest;
  latest = new Map();
  return taken;
}

/** A text that stands on the page, as it was first put there. */
export interface PutIn {
  source: string;
  /** The language of the source: English, or the one in which a script has put it together. */
  from: Language;
  own?: OwnTexts | undefined;
}

/** The same text in the language of now. */
export function saidAnew(put: PutIn, onRegister: boolean): string {
  const { source, from } = put;
  if (from === language()) return put.own?.has(source) ? source : joined(source);
  const known = knownText(put, onRegister);
  if (known !== undefined) return known;
  if (source.includes(' · '))
    return source
      .split(' · ')
      .map(part => saidAnew({ ...put, source: part }, onRegister))
      .join(' · ');
  const whole = translated(source, onRegister);
  return whole === source ? joined(inPieces(put, onRegister)) : whole;
}

function knownText({ source, from, own }: PutIn, onRegister: boolean): string | undefined {
  const ownText = own?.get(source)?.(language());
  if (ownText !== undefined) return ownText;
  const english = from === 'en' ? source : sourceOf(source);
  return english !== source || isEnglishSource(source) ? translated(english, onRegister) : undefined;
}

/** Longer texts are sentences, not words that a script has joined. */
const LONGEST = 300;
const PIECE_ENDS = /[\p{L}\p{N}](?![\p{L}\p{N}])[.…?!)%]*/gu;
/** A name may stand between them, or a unit; any other word means that this is a sentence which somebody wrote. */
const OTHER_WORD = /^\p{Ll}{3}/u;

/** "Sen, Sel" and "Ubah Kategori": the longest pieces that are known, each by itself. */
function inPieces(put: PutIn, onRegister: boolean): string {
  const text = put.source;
  if (text.length > LONGEST) return text;
  const ends = [...text.matchAll(PIECE_ENDS)].map(({ 0: end, index }) => index + end.length).reverse();
  let said = '';
  for (let at = 0; at < text.length; ) {
    const blank = /^[^\p{L}\p{N}]+/u.exec(text.slice(at))?.[0] ?? '';
    said += blank;
    at += blank.length;
    const rest = ends.filter(end => end > at);
    let known: string | undefined;
    const end = rest.find(end => {
      const piece = text.slice(at, end);
      known = hasWords(piece) ? knownText({ ...put, source: piece }, onRegister) : undefined;
      return known !== undefined;
    });
    const next = end ?? rest.at(-1) ?? text.length;
    if (end === undefined && OTHER_WORD.test(text.slice(at, next))) return text;
    said += known ?? text.slice(at, next);
    at = next;
  }
  return said;
}
