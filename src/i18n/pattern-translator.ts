import { type PatternTranslator, patternTranslator } from '../shared/texts/text-patterns';
import { TRANSLATED, type Translated } from '../shared/texts/text-table';
import type { Language } from './languages';
import type { Dictionary } from './table-texts';
import patternList from './texts/patterns.tsv';

interface ReviewedLabels {
  labels: Readonly<Partial<Record<string, Readonly<Record<string, string>>>>>;
  translate(text: string, language: string): string | null;
}

export interface Translator {
  language: Language;
  /** The dictionary of the language, empty for English. */
  texts: Dictionary;
  /** The back office's own wording, where the page uses it. */
  reviewed?: ReviewedLabels | undefined;
  /** One part of a text by itself. */
  t(text: string): string;
}

const patterns = Object.fromEntries(
  TRANSLATED.map(language => [language, patternTranslator(patternList, language)]),
) as Record<Translated, PatternTranslator>;

/** Translates an English text by the first way that applies; a text that none does stays as it is. */
export function translateText(text: string, translator: Translator): string {
  const { language, texts, t } = translator;
  const reviewed = reviewedText(text, translator);
  if (reviewed !== null) return reviewed;

  const [, list] = /^(.+) \(View All\)$/.exec(text) ?? [];
  if (list) return `${t(list)} (${t('View All')})`;

  if (language === 'en') return text;
  const known = texts.get(text);
  if (known !== undefined) return known;
  const composed = language === 'id' || language === 'zh-CN' ? partsOrFieldHelp(text, language, translator) : undefined;
  return composed ?? patterns[language](text, { translate: t, knows: part => !!texts.get(part) }) ?? text;
}

/** A reviewed label comes first. One that is only put together from a pattern gives way to a whole text. */
function reviewedText(text: string, { language, texts, reviewed }: Translator): string | null {
  if (!reviewed) return null;
  const labels = reviewed.labels[language];
  if (labels && !Object.hasOwn(labels, text) && texts.has(text)) return null;
  return reviewed.translate(text, language);
}

function partsOrFieldHelp(text: string, language: 'id' | 'zh-CN', { texts, t }: Translator): string | undefined {
  const [, symbol, rest] = /^([＋+↑↓✓●★♙▣▰▤▥]\s*)(.+)$/s.exec(text) ?? [];
  if (symbol && rest) return symbol + t(rest);
  if (text.includes(' · ')) return text.split(' · ').map(t).join(' · ');
  return fieldHelp(text, FIELD_HELP[language], { texts, t });
}

interface FieldHelp {
  enter: string;
  limits: Record<string, string>;
}

const FIELD_HELP: Record<'id' | 'zh-CN', FieldHelp> = {
  id: {
    enter: 'Masukkan',
    limits: { minimum: 'minimal', maximum: 'maksimal', 'increments of': 'kelipatan' },
  },
  'zh-CN': {
    enter: '输入',
    limits: { minimum: '最小值', maximum: '最大值', 'increments of': '步长' },
  },
};

/** The help of a form field: "Enter price (minimum 0)." and whether it must be filled in. */
function fieldHelp(text: string, { enter, limits }: FieldHelp, { texts, t }: Pick<Translator, 'texts' | 't'>) {
  const [, field = '', range, required] =
    /^Enter (.+?)(?: \(([^)]+)\))?\.( This field must be completed before the form can be saved\.)?$/.exec(text) ?? [];
  if (!texts.get(field)) return undefined;
  const translatedRange = range?.replace(/minimum|maximum|increments of/g, word => limits[word]!);
  return [`${enter} ${t(field)}${translatedRange ? ` (${translatedRange})` : ''}.`, required && t(required.trim())]
    .filter(Boolean)
    .join(' ');
}
