import '../../src/i18n/i18n-id.script';
import '../../src/i18n/i18n-ja-ko.script';
import { labels } from '../../src/i18n/backoffice-language';
import { dictionaryLayers } from '../../src/i18n/dictionary';
import { translateText } from '../../src/i18n/pattern-translator';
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
import { TRANSLATED, type Translated, textsIn } from '../../src/shared/text-table';
import { VALUE } from './source-texts';

const dictionaries = Object.fromEntries(
  TRANSLATED.map(language => [
    language,
    new Map(
      dictionaryLayers(language)
        .toReversed()
        .flatMap(Object.entries<string>),
    ),
  ]),
) as Record<Translated, Map<string, string>>;
/** What some screens say in words of their own. */
const ownLists = [
  printTasks,
  multiMenus,
  coupons,
  onlineOrder,
  storeInfo,
  deliveryLocation,
  customerMembership,
  customerReservation,
  reportSummaries,
  workspaceReports,
  reportDocuments,
];
const ownWords = Object.fromEntries(
  TRANSLATED.map(language => [
    language,
    new Set([
      ...(language === 'id' || language === 'zh-CN' ? Object.keys(labels.id) : []),
      ...ownLists.flatMap(list => textsIn(list, language)).map(([text]) => text),
    ]),
  ]),
) as Record<Translated, Set<string>>;

/** The English screens say some words in Indonesian. */
const indonesianTexts = new Set(dictionaries.id.values());

/** What a program may put into a text: a figure, an amount, a name, an order, a kind of document. */
const SAMPLES = ['7', 'Rp7', 'Wombat', 'SO-7', 'kitchen'];

/** The words of the patterns, without what is filled in; screens put some of them together from pieces. */
const patternWords = new Map(
  TRANSLATED.map(language => [
    language,
    textsIn(patterns, language).map(([english]) => english.replace(/\{[^}]*\}|[[\]]/g, '')),
  ]),
);

/** The languages that lack a text; of one that is joined from parts, each part by itself. */
export function missingTranslations(text: string): { text: string; languages: Translated[] }[] {
  const isWhole = dictionaries.id.has(text) || ownWords.id.has(text);
  return (isWhole ? [text] : text.split(' · '))
    .map(part => ({ text: part, languages: TRANSLATED.filter(language => !isTranslated(part, language)) }))
    .filter(({ languages }) => languages.length);
}

/** Whether a sentence stands in a text that the lists have whole. */
export function isWithinKnownText(sentence: string): boolean {
  return [...dictionaries.id.keys()].some(text => text.length > sentence.length && text.includes(sentence));
}

function isTranslated(text: string, language: Translated): boolean {
  if (language === 'id' && indonesianTexts.has(text)) return true;
  if (ownWords[language].has(text)) return true;
  if (text.includes(VALUE) && patternWords.get(language)!.some(words => words.includes(text.replaceAll(VALUE, ''))))
    return true;
  return SAMPLES.map(sample => text.replaceAll(VALUE, sample)).some(
    filled =>
      !/\p{L}{2}/u.test(filled.replace(/\S+@\S+|Rp\d+/, '')) ||
      dictionaries[language].has(filled) ||
      (translated(filled, language) !== filled && !isHalfEnglish(filled)),
  );
}

function translated(text: string, language: Translated): string {
  const t = (part: string): string => translateText(part, { language, texts: dictionaries[language], t });
  return t(text);
}

/** "Edit {x}" fits "Edit the plan" too, of which "the plan" would stay English; in Chinese that shows. */
function isHalfEnglish(text: string): boolean {
  return /\b[a-z]{3,}\b/.test(translated(text, 'zh-CN').replaceAll('kitchen', ''));
}
