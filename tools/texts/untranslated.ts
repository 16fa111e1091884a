import '../../src/i18n/i18n-id.script';
import '../../src/i18n/i18n-ja-ko.script';
import { labels } from '../../src/i18n/backoffice-language';
import { buildDictionaries } from '../../src/i18n/dictionary-layers';
import { translateText } from '../../src/i18n/pattern-translator';
import { TRANSLATED, type Translated } from '../../src/shared/text-table';
import { VALUE } from './source-texts';

const dictionaries = buildDictionaries();

/** What a program may put into a text: a figure, an amount, a name. */
const SAMPLES = ['7', 'Rp7', 'Wombat'];

/** The languages that lack a text; of one that is joined from parts, each part by itself. */
export function missingTranslations(text: string): { text: string; languages: Translated[] }[] {
  const isWhole = dictionaries.id.has(text) || text in labels.id;
  return (isWhole ? [text] : text.split(' · '))
    .map(part => ({ text: part, languages: TRANSLATED.filter(language => !isTranslated(part, language)) }))
    .filter(({ languages }) => languages.length);
}

function isTranslated(text: string, language: Translated): boolean {
  const texts = dictionaries[language];
  const t = (part: string): string => translateText(part, { language, texts, t });
  const reviewed = language === 'id' || language === 'zh-CN' ? labels[language] : {};
  return SAMPLES.map(sample => text.replaceAll(VALUE, sample)).some(
    filled =>
      !/\p{L}{2}/u.test(filled.replace(/\S+@\S+/, '')) ||
      texts.has(filled) ||
      filled in reviewed ||
      t(filled) !== filled,
  );
}
