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
  return Object.fromEntries(entries.map(([key, texts]) => [key, texts[column] ?? texts[0]!])) as Record<Key, string>;
}

export function pageLanguage(): string {
  return globalThis.VezERIR18a?.lang ?? 'en';
}
