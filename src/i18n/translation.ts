import type { Translated } from '../shared/texts/text-table';
import { inChineseStyle } from './chinese-style';
import { isPosSurface, type Language, normalizeLanguage } from './languages';
import { translateText } from './pattern-translator';
import { noteSaidAgain, noteSaidText, takeSaidTexts } from './said-texts';
import type { Dictionary } from './table-texts';

const STORED_LANGUAGE = 'zavpos_language';
const CACHED_TEXTS = 2000;
const KNOWN_SOURCES = 10_000;
const NO_TEXTS: Dictionary = new Map<string, string>();

let current: Language = 'en';
/** Where this page's texts come from. */
let readTexts: (language: Translated) => Dictionary = () => NO_TEXTS;
const dictionaries = new Map<Translated, Dictionary>();
/** By surface and English text. */
const translationCache = new Map<string, string>();
/** Which English text a translated one comes from, in whatever language it was shown. */
const translatedSources = new Map<string, string>();

/** Takes up the stored language, Indonesian at first; its texts are read with the first one that is asked for. */
export function startInStoredLanguage(read: typeof readTexts): void {
  readTexts = read;
  if (!storedLanguage()) takeWebsiteLanguage();
  current = normalizeLanguage(storedLanguage() ?? 'id');
  dictionaries.clear();
  translationCache.clear();
  translatedSources.clear();
}

/** Whoever comes from the website to sign in goes on in its language. */
function takeWebsiteLanguage(): void {
  const asked = location.pathname === '/login' && new URLSearchParams(location.search).get('lang');
  if (asked) storeLanguage(normalizeLanguage(asked === 'zh' ? 'zh-CN' : asked));
}

export function language(): Language {
  return current;
}

/** Changes the language if it differs; the page still has to be translated. */
export function changeLanguage(next: Language): boolean {
  if (next === current) return false;
  current = next;
  translationCache.clear();
  // They were said in another language.
  takeSaidTexts();
  return true;
}

function storedLanguage(): string | null {
  try {
    return localStorage.getItem(STORED_LANGUAGE);
  } catch {
    return null;
  }
}

export function storeLanguage(chosen: Language): void {
  try {
    localStorage.setItem(STORED_LANGUAGE, chosen);
  } catch {
    // The choice then lasts as long as the page.
  }
}

/** Amounts, figures and signs have none; screens are full of them. */
export function hasWords(text: string): boolean {
  return !/^(?:Rp|\P{L})*$/u.test(text);
}

/** An English text in the current language. */
export function t(value: unknown): string {
  const source = String(value ?? '');
  if (!hasWords(source)) return source;
  const text = translated(source, isPosSurface());
  if (text !== source) noteSaidText(text, source);
  else noteSaidAgain(text, current === 'en' ? source : sourceOf(source));
  return text;
}

/** The same for a text that has words, where the surface is known: whole screens are translated at once. */
export function translated(source: string, onRegister: boolean): string {
  const key = `${onRegister ? 'pos' : 'backoffice'}:${source}`;
  let text = translationCache.get(key);
  if (text === undefined) {
    const t = (part: string) => (hasWords(part) ? translated(part, onRegister) : part);
    const reviewed = onRegister ? undefined : globalThis.NalvoBackofficeLanguage;
    text = joined(translateText(source, { language: current, texts: dictionary(), reviewed, t }));
    remember(translationCache, key, text, CACHED_TEXTS);
  }
  if (text !== source && !isEnglishSource(text)) remember(translatedSources, text, source, KNOWN_SOURCES);
  return text;
}

/** A text that was put together from translated parts. */
export function joined(text: string): string {
  return current === 'zh-CN' ? inChineseStyle(text) : text;
}

/** The English text behind one that was put into the page already translated. */
export function sourceOf(text: string): string {
  return translatedSources.get(text) ?? text;
}

/** "Topping" is Indonesian for "Toppings", and English too: such a text must not turn into another one. */
export function isEnglishSource(text: string): boolean {
  return dictionary().has(text);
}

/** The texts of the current language. Those of the others aren't read before somebody chooses them. */
function dictionary(): Dictionary {
  if (current === 'en') return NO_TEXTS;
  let texts = dictionaries.get(current);
  if (!texts) {
    texts = readTexts(current);
    dictionaries.set(current, texts);
  }
  return texts;
}

/** Keeps the newest entries; a known key keeps its place. */
function remember(texts: Map<string, string>, key: string, text: string, limit: number): void {
  if (texts.size >= limit && !texts.has(key)) texts.delete(texts.keys().next().value!);
  texts.set(key, text);
}
