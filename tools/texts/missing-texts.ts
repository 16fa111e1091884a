import { readFileSync } from 'node:fs';
import { dirname } from 'node:path';
import type { Translated } from '../../src/shared/texts/text-table';
import { filesBelow } from '../build/source-files';
import { answersToGuests } from './answers-to-guests';
import type { FoundText } from './found-text';
import { ENGLISH_IN_KOREAN_AND_JAPANESE, speaksKoreanAndJapanese } from './korean-japanese-screens';
import { stringsBesideLists, textsInSources, VALUE } from './source-texts';
import { isWithinKnownText, missingTranslations } from './untranslated';

/** A text that lacks a translation in some languages. */
interface MissingText extends FoundText {
  languages: Translated[];
}

/** Languages that every screen speaks. */
const EVERYWHERE: readonly Translated[] = ['id', 'zh-CN'];

function isNeededEverywhere({ languages }: MissingText): boolean {
  return languages.some(language => EVERYWHERE.includes(language));
}

/** One line for each text without an Indonesian or Chinese translation. */
export function untranslatedSources(): string[] {
  const missing = missingTexts().filter(isNeededEverywhere);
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
  const ownWords = [...brought.map(({ text }) => text), stringsBesideLists()].join('\n');
  const texts = [
    ...inSources.filter(({ text, place, translated }) => !translated && !ownPlaces.has(`${dirname(place)}:${text}`)),
    ...answersToGuests(),
    ...(seen.length ? partsOfSeenTexts(seen, ownWords) : []),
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
const FIGURE =
  /(SO|OFF|ui)-[\w-]+|#[\dA-F]{6}|Rp[\d.,]+|\d[\d.,:-]*(\s+(kg|l|lbr|btr)\b)?|[A-Z][a-z]+\/[A-Z]\w+| [A-Z]$/g;
const BETWEEN_PIECES = /\s*(?:\uFFFC|%OFF|, |[()/:%▾→↓↑↻‹›◎★+×=—])+\s*/;
/** What a paper is called, in its own language. */
const PAPER_TITLE = /^[A-Z ]+( preview)?$/;
const FILE = /^\S+\.\w{3,4}$/;

/** Screens put sentences, amounts and names beside one another, each translated by itself. */
function partsOfSeenTexts(seen: readonly FoundText[], sources: string): FoundText[] {
  const names = namesOfMerchants();
  // What flows let the service say.
  const refusals = filesBelow('test').flatMap(file =>
    [...readFileSync(file, 'utf8').matchAll(/message: '([^']+)'/g)].map(([, message]) => message!),
  );
  const isNoText = (part: string) =>
    !part || [DATE, PAPER_TITLE, FILE].some(kind => kind.test(part)) || refusals.some(text => text.includes(part));
  return seen.flatMap(({ text, place }) => {
    const found = { text: text.replace(names, VALUE), place };
    if (!missingParts(found).length || isWithinKnownText(found.text)) return [];
    return found.text
      .split(/(?:^| )·(?: |$)|(?<=[.…]) (?=[A-Z])| (?=Rp\d)| \((?=Optional)|(?<=Optional)\)$/)
      .filter(part => !isNoText(part))
      .flatMap(part => piecesOf({ text: part, place }, sources));
  });
}

/** What the demo's merchants and the flows have named. */
function namesOfMerchants(): RegExp {
  const linesOf = (folder: string) => filesBelow(folder).flatMap(file => readFileSync(file, 'utf8').split('\n'));
  const lines = [
    ...['sandbox/service/demo', 'sandbox/printers'].flatMap(linesOf),
    ...linesOf('test').filter(line => /\bname\b|fill\(|chooseItems|splitOff|\['/.test(line)),
  ];
  // The recipe of a whole item stands among those of its variants.
  const typed = new Set(['Default recipe', ...lines.flatMap(line => line.match(/(?<=')[^']+(?=')/g) ?? [])]);
  const names = [...typed]
    .filter(
      text =>
        /^\p{Lu}[\p{L}\d. &-]*[\p{L}\d]$/u.test(text) && missingParts({ text, place: 'src/' }).some(isNeededEverywhere),
    )
    .sort((one, other) => other.length - one.length);
  return new RegExp(`(?<!\\p{L})(${names.join('|')})(?!\\p{L})`, 'gu');
}

/** "Points ▾" and "(10%OFF) Discount" are joined from texts that the sources have one by one. */
function piecesOf(found: FoundText, sources: string): FoundText[] {
  const isKnown = (text: string) => isWithinKnownText(text) || sources.includes(text);
  if (isKnown(found.text)) return [];
  const text = found.text.replace(FIGURE, VALUE);
  const pieces = text.split(BETWEEN_PIECES).filter(piece => !isKnown(piece));
  const isJoined = pieces.every(piece => !missingParts({ ...found, text: piece }).some(isNeededEverywhere));
  return (isJoined ? pieces : [text]).map(piece => ({ ...found, text: piece }));
}
