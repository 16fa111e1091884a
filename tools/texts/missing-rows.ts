import type { FoundText } from './found-text';
import { VALUE } from './source-texts';
import { isWithinKnownText, missingTranslations } from './untranslated';

/** Where texts need neither Korean nor Japanese: the register doesn't offer them. */
const ON_REGISTER = new RegExp(
  [
    '#pos\\b',
    '^src/(register|offline|devices|bridge|print/(?!receipt))',
    '^src/shared/local-',
    '^src/shell/(.*/)?(account-checks|birthday|bridge-events|catalog-cache|pos-|register-|request-device)',
  ].join('|'),
);

/** What is missing of a text, with its languages. */
export function missingRows({ text, place }: FoundText): string[] {
  const isNeeded = (language: string) => !ON_REGISTER.test(place) || language === 'id' || language === 'zh-CN';
  const missing = missingTranslations(text)
    .map(part => ({ ...part, languages: part.languages.filter(isNeeded) }))
    .filter(({ languages }) => languages.length);
  return missing.map(part => `${part.text.replaceAll(VALUE, '{…}')}\t${part.languages.join(', ')}`);
}

const DATE = /^(Mon|Tue|Wed|Thu|Fri|Sat|Sun)[a-z]*\b|^[A-Z][a-z]+ \d{4}$/;
const FIGURE = /SO-[\w-]+|Rp[\d.,]+|\d[\d.,:-]*/g;

/** Screens put sentences, amounts and remarks beside one another, each translated by itself. */
export function partsOfSeenText(found: FoundText): FoundText[] {
  if (!missingRows(found).length) return [];
  const parts = found.text
    .split(/ ·(?: |$)|(?<=[.…]) (?=[A-Z])| (?=Rp\d)| \((?=Optional)|(?<=Optional)\)$/)
    .filter(Boolean);
  return parts
    .filter(part => !DATE.test(part) && !isWithinKnownText(part))
    .map(part => ({ ...found, text: part.replace(FIGURE, VALUE) }));
}
