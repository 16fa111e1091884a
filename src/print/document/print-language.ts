import {
  BASE_LANGUAGES,
  type BaseLanguage,
  type CopyLanguage,
  LANGUAGE_NAMES,
  TERM_TABLES,
  type TextTable,
} from './print-texts';

export function isSupported(language: string | null | undefined): language is CopyLanguage {
  return !!language && Object.keys(LANGUAGE_NAMES).includes(language);
}

const LANGUAGE_LISTS: Readonly<Record<string, readonly BaseLanguage[] | undefined>> = {
  ...Object.fromEntries(BASE_LANGUAGES.map(language => [language, [language]])),
  bilingual: ['en', 'zh-CN'],
  multilingual: BASE_LANGUAGES,
};

/** The single languages that a copy is in; Indonesian when its language is unknown. */
export function languageList(language: string | null | undefined): readonly BaseLanguage[] {
  return LANGUAGE_LISTS[language ?? ''] ?? ['id'];
}

/** Texts of several languages side by side, each text once. */
export function sideBySide(texts: (string | null | undefined)[]): string {
  if (texts.length === 1) return texts[0] ?? '';
  return [...new Set(texts.filter(Boolean))].join(' / ');
}

export function textIn<Key extends string>(table: TextTable<Key>, key: Key, language: string): string {
  return sideBySide(languageList(language).map(single => table[single][key]));
}

/** What a table knows by its English name; the rest prints as it is. */
export function knownIn<Key extends string>(table: TextTable<Key>, name: string, language: string): string {
  return Object.hasOwn(table.en, name) ? textIn(table, name as Key, language) : name;
}

/** A general term; a key that no table knows prints as it is. */
export function phrase(key: string, language: string): string {
  const table = TERM_TABLES.find(terms => key in terms.en);
  return table ? textIn(table, key, language) : key;
}

const SUFFIXES: Readonly<Record<BaseLanguage, string>> = { id: '', en: '', 'zh-CN': '_zh', ko: '_ko', ja: '_ja' };

/** A field of a record in one language; the plain field where it has no translation. */
export function fieldIn(record: object | null | undefined, field: string, language: BaseLanguage): string {
  const fields = record as Record<string, unknown> | null | undefined;
  return String(fields?.[field + SUFFIXES[language]] || (fields?.[field] ?? ''));
}

/** The same in every language of the copy. */
export function localized(record: object | null | undefined, field: string, language: string): string {
  return sideBySide(languageList(language).map(single => fieldIn(record, field, single)));
}
