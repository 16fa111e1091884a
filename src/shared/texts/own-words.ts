const LANGUAGES = ['en', 'id', 'zh-CN', 'ko', 'ja'];

/** The words that a script brings along: by key in English, Indonesian and Chinese, and maybe in Korean and Japanese. */
export type OwnWords<Key extends string> = Readonly<
  Record<Key, readonly [en: string, id: string, zh: string, ko?: string, ja?: string]>
>;

/** The words in one language; what it lacks is said in English. */
export function wordsIn<Key extends string>(
  words: OwnWords<Key>,
  language: string = pageLanguage(),
): Readonly<Record<Key, string>> {
  const column = Math.max(0, LANGUAGES.indexOf(language));
  const entries = Object.entries<readonly (string | undefined)[]>(words);
  const texts = entries.map(([key, texts]) => [
    key,
    texts[column] ? ownText(texts[column], next => texts[LANGUAGES.indexOf(next)], language) : texts[0]!,
  ]);
  return Object.fromEntries(texts) as Record<Key, string>;
}

/**
 * A text from a table that the page's translation doesn't have. It is told how the text reads in other languages, so that
 * an open screen can follow a change.
 */
export function ownText(
  text: string,
  inLanguage: (language: string) => string | undefined,
  language: string = pageLanguage(),
): string {
  if (language === pageLanguage()) globalThis.VezERIR18a?.noteSaidText?.(text, inLanguage);
  return text;
}

/** The texts of one language from tables that are kept as "en", "id", "zh" and so on. Without one, the English ones. */
export function ownTable<Texts extends object>(tables: Readonly<Record<string, Texts>>, language: string): Texts {
  const tableOf = (code: string) => {
    const key = code === 'zh-CN' ? 'zh' : code;
    return Object.hasOwn(tables, key) ? tables[key] : undefined;
  };
  const texts = tableOf(language);
  if (texts) noteOrigins(texts, tableOf, language);
  return texts ?? tables['en']!;
}

function noteOrigins(texts: object, textsIn: (language: string) => unknown, language: string): void {
  for (const [key, text] of Object.entries(texts)) {
    const inLanguage = (next: string) => (textsIn(next) as Readonly<Record<string, unknown>> | undefined)?.[key];
    if (typeof text === 'string') ownText(text, next => inLanguage(next) as string | undefined, language);
    else noteOrigins(text as object, inLanguage, language);
  }
}

export function pageLanguage(): string {
  return globalThis.VezERIR18a?.lang ?? 'en';
}
