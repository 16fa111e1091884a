import '../../src/i18n/i18n-id.script';
import '../../src/i18n/i18n-ja-ko.script';
import '../../src/i18n/screen-texts.script';
import { readFileSync } from 'node:fs';
import { labels, translate as reviewedText } from '../../src/i18n/backoffice-language';
import { dictionaryLayers } from '../../src/i18n/dictionary';
import { guestTexts } from '../../src/i18n/guest-texts.prepared';
import { translateText } from '../../src/i18n/pattern-translator';
import { readTable } from '../../src/i18n/table-texts';
import officePatterns from '../../src/i18n/texts/backoffice-patterns.tsv';
import coupons from '../../src/i18n/texts/coupons.tsv';
import customerMembership from '../../src/i18n/texts/customer-membership.tsv';
import customerReservation from '../../src/i18n/texts/customer-reservation.tsv';
import deliveryLocation from '../../src/i18n/texts/delivery-location.tsv';
import multiMenus from '../../src/i18n/texts/multi-menus.tsv';
import onlineOrder from '../../src/i18n/texts/online-order.tsv';
import patterns from '../../src/i18n/texts/patterns.tsv';
import printTasks from '../../src/i18n/texts/print-tasks.tsv';
import reportDocuments from '../../src/i18n/texts/report-document-labels.tsv';
import reportSummaries from '../../src/i18n/texts/report-summary-labels.tsv';
import workspaceReports from '../../src/i18n/texts/report-workspace-labels.tsv';
import storeInfo from '../../src/i18n/texts/store-info.tsv';
import { TRANSLATED, type Translated, textsIn } from '../../src/shared/texts/text-table';
import { VALUE } from './source-texts';

type Dictionaries = Record<Translated, Map<string, string>>;

function readDictionaries(): Dictionaries {
  const read = (language: Translated) =>
    dictionaryLayers(language)
      .toReversed()
      .flatMap(Object.entries<string>);
  return Object.fromEntries(TRANSLATED.map(language => [language, new Map(read(language))])) as Dictionaries;
}

const ofMainPage = readDictionaries();
globalThis.NalvoScreenTexts = undefined;
const ofOtherPages = readDictionaries();
const ofGuests = Object.fromEntries(
  TRANSLATED.map(language => [language, new Map(Object.entries(readTable(guestTexts, language)))]),
) as Dictionaries;
const GUESTS = /^(src\/customer|\/menu)/;
const OTHER_PAGES = /^(src\/(site\/landing|print\/receipt-page|consoles\/database-viewer)|\/(company|receipt))/;

/** What the page of a source or an address knows. */
function dictionariesAt(place: string): Dictionaries {
  if (GUESTS.test(place)) return ofGuests;
  return OTHER_PAGES.test(place) ? ofOtherPages : ofMainPage;
}

/** Where the lists of single screens count, by source. */
const OWN_LISTS: [sources: RegExp, ...lists: string[]][] = [
  [/^src\/print\/tasks\//, printTasks],
  [/^src\/backoffice\/catalog\/multi-menus\//, multiMenus],
  [/^src\/backoffice\/loyalty\/coupon/, coupons],
  [/^src\/customer\/(online-order|tray|sending|availability|shop)\//, onlineOrder],
  [/^src\/customer\/(store-info|shop)\//, storeInfo],
  [/^src\/customer\/delivery-location\//, deliveryLocation],
  [/^src\/customer\/(membership|member\/member-header)/, customerMembership],
  [/^src\/customer\/reservation\//, customerReservation],
  [/^src\/(?!customer|site|print\/receipt-page)/, reportSummaries, workspaceReports],
  [/^src\/(backoffice|shared)\/reports\//, reportDocuments],
];
const ownLists = OWN_LISTS.map(([sources, ...lists]) => ({
  sources,
  words: Object.fromEntries(
    TRANSLATED.map(language => [
      language,
      new Set(lists.flatMap(list => textsIn(list, language)).map(([english]) => english)),
    ]),
  ) as Record<Translated, Set<string>>,
}));
/** The office alone reads the reviewed labels. */
const OFFICE = /^src\/(backoffice|orders|consoles|shared|shell)\//;

/** On a screen, whose address is known but not its source, every list may count. */
const countsAt = (sources: RegExp, place: string): boolean => !place.startsWith('src/') || sources.test(place);

function isOwnWord(text: string, language: Translated, place: string): boolean {
  return ownLists.some(({ sources, words }) => words[language].has(text) && countsAt(sources, place));
}

/** The English screens say some words in Indonesian. */
const indonesianTexts = new Set(ofMainPage.id.values());

/** What a program may put into a text: a word of its own, or a figure, an amount, a name, an order. */
const OWN_SAMPLES = [
  'kitchen',
  'Kitchen',
  'lobby',
  'online store',
  'daily',
  'Daily',
  'Takeaway',
  'Materials',
  'Medium',
];
const SAMPLES = [...OWN_SAMPLES, '7', 'Rp7', 'Wombat', 'SO-7'];
const NAMES = ['Wombat', 'Kuvo', 'Android', 'Excel', 'Bluetooth', 'Chrome', 'Edge'];
const LATIN_IN_CHINESE = new RegExp(`\\b(${[...OWN_SAMPLES, ...NAMES].join('|')})\\b`, 'g');

/** Texts that read the same in every language on purpose. */
const unchanged = new Set(readFileSync('src/i18n/texts/unchanged.txt', 'utf8').replaceAll('{…}', VALUE).split('\n'));

/** The words of the patterns, without what is filled in; screens put some of them together from pieces. */
const patternWords = new Map(
  TRANSLATED.map(language => [
    language,
    [...textsIn(patterns, language), ...textsIn(officePatterns, language)].flatMap(([english]) => [
      wordsAlone(english),
      // "{remark:This needs attention.}"
      ...[...english.matchAll(/\{\w+:([^}]+)\}/g)].map(([, choices]) => wordsAlone(choices!)),
    ]),
  ]),
);

function wordsAlone(pattern: string): string {
  return pattern
    .replace(/\{[^}]*\}|[[\]]/g, '')
    .replace(/[\s:.·]+/g, ' ')
    .trim();
}

function isPieceOfPattern(text: string, language: Translated): boolean {
  const words = wordsAlone(text.replaceAll(VALUE, ''));
  // Of a text without a gap, one word could be anything.
  return (
    (text.includes(VALUE) || words.includes(' ')) && patternWords.get(language)!.some(known => known.includes(words))
  );
}

/** Where a page translates each part of what it has joined with " · ". In the others, only the whole text counts. */
const IN_PARTS: readonly Translated[] = ['id', 'zh-CN'];

/** The languages that lack a text; of one that is joined from parts, each part by itself. */
export function missingTranslations(text: string, place: string): { text: string; languages: Translated[] }[] {
  if (unchanged.has(text)) return [];
  const isWhole = dictionariesAt(place).id.has(text) || isOwnWord(text, 'id', place);
  const parts = isWhole ? [text] : text.split(' · ').filter(part => !unchanged.has(part));
  const lacking = (part: string, languages: readonly Translated[]) => ({
    text: part,
    languages: languages.filter(language => !isTranslated(part, language, place)),
  });
  const whole = TRANSLATED.filter(language => !IN_PARTS.includes(language));
  return (
    parts[0] === text
      ? [lacking(text, TRANSLATED)]
      : [...parts.map(part => lacking(part, IN_PARTS)), lacking(text, whole)]
  ).filter(({ languages }) => languages.length);
}

const knownTexts = [...ofMainPage.id.keys(), ...ownLists.flatMap(({ words }) => [...words.id])];
/** "{x} saved.", into which the program puts a word that it has translated already. */
const templates = [...knownTexts, ...textsIn(patterns, 'id').map(([english]) => english)]
  .filter(text => text.includes('{x}'))
  .map(
    text =>
      new RegExp(
        `^${text
          .split(/\{[xy]\}/)
          .map(escaped)
          .join('(.+)')}$`,
      ),
  );

function escaped(text: string): string {
  return text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');
}

/** Whether a sentence stands in a text that the lists have whole, or is one with a word filled in. */
export function isWithinKnownText(sentence: string): boolean {
  const filledIn = templates
    .flatMap(template => template.exec(sentence)?.slice(1) ?? [])
    .map(text => text.toLowerCase());
  return knownTexts.some(
    text => (text.length > sentence.length && text.includes(sentence)) || filledIn.includes(text.toLowerCase()),
  );
}

function isTranslated(text: string, language: Translated, place: string): boolean {
  // A screen whose language just changed still shows the old one.
  if ((language === 'id' || !place.startsWith('src/')) && indonesianTexts.has(text)) return true;
  if (isOwnWord(text, language, place)) return true;
  if (isPieceOfPattern(text, language)) return true;
  return SAMPLES.map(sample => text.replaceAll(VALUE, sample)).some(
    filled =>
      !/\p{L}{2}/u.test(filled.replace(/\S+@\S+|Rp\d+/, '')) ||
      dictionariesAt(place)[language].has(filled) ||
      (translated(filled, language, place) !== filled && !isHalfEnglish(filled, language, place)),
  );
}

function translated(
  text: string,
  language: Translated,
  place: string,
  known = dictionariesAt(place)[language],
): string {
  const reviewed = countsAt(OFFICE, place) ? { labels, translate: reviewedText } : undefined;
  const t = (part: string): string => translateText(part, { language, texts: known, reviewed, t });
  return t(text);
}

/** The English words of the program. A name that somebody typed has others. */
const englishWords = new Set([...ofMainPage.id.keys()].flatMap(text => text.toLowerCase().match(/[a-z]+/g) ?? []));

/**
 * "Edit {x}" fits "Edit the plan" too, of which "the plan" would stay English. Indonesian has Latin letters itself: for
 * that, what Chinese would make of the pattern tells.
 */
function isHalfEnglish(text: string, language: Translated, place: string): boolean {
  const shown = language === 'id' ? 'zh-CN' : language;
  const known = dictionariesAt(place)[shown];
  const own = known.get(text);
  // To copy them all for each text would take seconds.
  known.delete(text);
  const inPieces = translated(text, shown, place, known);
  if (own !== undefined) known.set(text, own);
  const rest = inPieces.replace(LATIN_IN_CHINESE, '').replace(/\S+@\S+|“[^”]*”/g, '');
  const words = rest.match(/\b[A-Z]?[a-z]{3,}\b/g) ?? [];
  // On a screen, names are filled in already.
  return words.some(word => place.startsWith('src/') || englishWords.has(word.toLowerCase()));
}
