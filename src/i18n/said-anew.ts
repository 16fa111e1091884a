import type { Language } from './languages';
import type { SaidTexts } from './said-texts';
import { hasWords, isEnglishSource, joined, language, sourceOf, translated } from './translation';

/** A text that stands on the page, as it was first put there. */
export interface PutIn {
  source: string;
  /** The language of the source: English, or the one in which a script has put it together. */
  from: Language;
  /** What scripts said when it was drawn. */
  said?: SaidTexts | undefined;
}

/** The same text in the language of now. */
export function saidAnew(put: PutIn, onRegister: boolean): string {
  const { source, from } = put;
  if (from === language()) return joined(source);
  const known = knownText(put, onRegister);
  if (known !== undefined) return known;
  if (source.includes(' · '))
    return source
      .split(' · ')
      .map(part => saidAnew({ ...put, source: part }, onRegister))
      .join(' · ');
  const pieces = inPieces(put, onRegister);
  if (pieces.areAll) return joined(pieces.text);
  const whole = translated(source, onRegister);
  return whole === source ? joined(pieces.text) : whole;
}

/** As a script has said it. */
function originalText(text: string, said: SaidTexts | undefined, onRegister: boolean): string | undefined {
  const origin = said?.get(text);
  // A text that was joined before it was asked for says nothing of its pieces.
  if (origin === text && !isEnglishSource(text)) return undefined;
  if (typeof origin === 'string') return translated(origin, onRegister);
  const own = origin?.(language());
  return own && joined(own);
}

function knownText({ source, from, said }: PutIn, onRegister: boolean): string | undefined {
  const original = originalText(source, said, onRegister);
  if (original !== undefined) return original;
  const english = from === 'en' ? source : sourceOf(source);
  return english !== source || isEnglishSource(source) ? translated(english, onRegister) : undefined;
}

/** The end of a word, and of the marks that may belong to it. */
const PIECE_ENDS = /[\p{L}\p{N}](?![\p{L}\p{N}])([.…?!)%。？！）]*)/gu;

/** "Sen, Sel" and "Ubah Es Kopi": what a script has said stands there by itself, and names stay. */
function inPieces({ source, said }: PutIn, onRegister: boolean): { text: string; areAll: boolean } {
  if (!said) return { text: source, areAll: false };
  const longest = longestOf(said);
  const ends = [...source.matchAll(PIECE_ENDS)].flatMap(({ 0: end, 1: marks, index }) => [
    index + end.length - marks!.length,
    index + end.length,
  ]);
  let areAll = true;
  let text = '';
  let next = 0;
  for (let at = 0; at < source.length; ) {
    const blank = /^[^\p{L}\p{N}]+/u.exec(source.slice(at))?.[0] ?? '';
    at += blank.length;
    while (ends[next]! <= at) next++;
    let last = next;
    while (ends[last + 1]! <= at + longest) last++;
    let original: string | undefined;
    for (; last >= next; last--) {
      original = originalText(source.slice(at, ends[last]), said, onRegister);
      if (original !== undefined) break;
    }
    const end = ends[Math.max(last, next)] ?? source.length;
    const piece = source.slice(at, end);
    if (original === undefined && hasWords(piece)) areAll = false;
    text += blank + (original ?? piece);
    at = end;
  }
  return { text, areAll };
}

const lengths = new WeakMap<SaidTexts, number>();

/** A text of a thousand words isn't compared with what can't be in it. */
function longestOf(said: SaidTexts): number {
  let longest = lengths.get(said);
  if (longest === undefined) {
    longest = Math.max(...[...said.keys()].map(({ length }) => length));
    lengths.set(said, longest);
  }
  return longest;
}
