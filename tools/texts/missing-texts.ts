import { dirname } from 'node:path';
import type { Translated } from '../../src/shared/text-table';
import type { FoundText } from './found-text';
import { ENGLISH_IN_KOREAN_AND_JAPANESE, speaksKoreanAndJapanese } from './korean-japanese-screens';
import { textsInSources, VALUE } from './source-texts';
import { isWithinKnownText, missingTranslations } from './untranslated';

/** A text that lacks a translation in some languages. */
interface MissingText extends FoundText {
  languages: Translated[];
}

/** Languages that every screen speaks. */
const EVERYWHERE: readonly Translated[] = ['id', 'zh-CN'];

/** One line for each text without an Indonesian or Chinese translation. */
export function untranslatedSources(): string[] {
  const missing = missingTexts().filter(({ languages }) => languages.some(language => EVERYWHERE.includes(language)));
  return missing.map(
    ({ text, languages, place }) =>
      `${place}: "${text}" has no translation (${languages.join(', ')}). See src/i18n/texts/README.md.`,
  );
}

/** What lacks a translation in the sources, and on screens that were seen. */
export function missingTexts(seen: readonly FoundText[] = []): MissingText[] {
  const inSources = textsInSources();
  const brought = inSources.filter(({ translated }) => translated);
  // A screen's own words count for its folder.
  const ownPlaces = new Set(brought.map(({ text, place }) => `${dirname(place)}:${text}`));
  const ownWords = new Set(brought.map(({ text }) => text));
  const texts = [
    ...inSources.filter(({ text, place, translated }) => !translated && !ownPlaces.has(`${dirname(place)}:${text}`)),
    ...seen.filter(({ text }) => !ownWords.has(text)).flatMap(partsOfSeenText),
  ];
  const rows = new Map<string, MissingText>();
  for (const found of texts.flatMap(missingParts)) {
    const key = `${found.text} ${found.languages.join(' ')}`;
    if (!rows.has(key)) rows.set(key, found);
  }
  return [...rows.values()];
}

function missingParts({ text, place }: FoundText): MissingText[] {
  const isNeeded = (part: string, language: Translated) =>
    EVERYWHERE.includes(language) || (speaksKoreanAndJapanese(place) && !ENGLISH_IN_KOREAN_AND_JAPANESE.has(part));
  return missingTranslations(text, place)
    .map(part => ({
      text: part.text.replaceAll(VALUE, '{…}'),
      languages: part.languages.filter(language => isNeeded(part.text, language)),
      place,
    }))
    .filter(({ languages }) => languages.length);
}

const DATE = /^(Mon|Tue|Wed|Thu|Fri|Sat|Sun)[a-z]*\b|^[A-Z][a-z]+ \d{4}$/;
const FIGURE = /SO-[\w-]+|Rp[\d.,]+|\d[\d.,:-]*/g;

/** Screens put sentences, amounts and remarks beside one another, each translated by itself. */
function partsOfSeenText(found: FoundText): FoundText[] {
  if (!missingParts(found).length) return [];
  const parts = found.text
    .split(/ ·(?: |$)|(?<=[.…]) (?=[A-Z])| (?=Rp\d)| \((?=Optional)|(?<=Optional)\)$/)
    .filter(Boolean);
  return parts
    .filter(part => !DATE.test(part) && !isWithinKnownText(part))
    .map(part => ({ ...found, text: part.replace(FIGURE, VALUE) }));
}
