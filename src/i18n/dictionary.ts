import type { Translated } from '../shared/texts/text-table';
import { fillingGaps, general, latest } from './dictionary-layers.prepared';
import type { TextTable } from './prepared-texts';
import { type Dictionary, readTable, type Texts } from './table-texts';

/** Reads all texts of a language. Merging them would take longer than the few looks that a text needs. */
export function readDictionary(language: Translated): Dictionary {
  const layers = dictionaryLayers(language);
  const layerOf = (english: string) => layers.find(texts => Object.hasOwn(texts, english));
  return {
    get: english => layerOf(english)?.[english],
    has: english => !!layerOf(english),
  };
}

/** The first layer that has a text decides. */
export function dictionaryLayers(language: Translated): Texts[] {
  const read = (table: TextTable) => readTable(table, language);
  const screenTexts = globalThis.NalvoScreenTexts;
  const summaryLabels = globalThis.NalvoReportSummaryLabels;
  const workspaceLabels = globalThis.NalvoWorkspaceReportLabels;
  const [inIndonesian, inChinese] = [language === 'id', language === 'zh-CN'];
  return [
    read(latest),
    inChinese && forAllScreens(workspaceLabels?.['zh-CN'], [...OF_REPORTS_ALONE, ...VERBS]),
    inIndonesian && forAllScreens(workspaceLabels?.id),
    inChinese && forAllScreens(summaryLabels?.['zh-CN'], [...OF_REPORTS_ALONE, ...VERBS]),
    read(general),
    inIndonesian && forAllScreens(summaryLabels?.id),
    publishedTexts(language),
    read(fillingGaps),
    screenTexts && read(screenTexts),
  ].filter(texts => !!texts);
}

/** What reports mean by these isn't what other screens say with them: a price, paper, a kitchen ticket … */
const OF_REPORTS_ALONE = ['From', 'Receipts', 'pickup', 'delivery'];
/** … and in Chinese, where they are buttons elsewhere, a verb. */
const VERBS = ['Change', 'Checkout'];

function forAllScreens(labels: Texts | undefined, others = OF_REPORTS_ALONE): Texts | undefined {
  return labels && Object.fromEntries(Object.entries(labels).filter(([english]) => !others.includes(english)));
}

function publishedTexts(language: Translated): Texts | undefined {
  if (language === 'id') return globalThis.ZavPOSIndonesian;
  if (language === 'ko') return globalThis.ZavPOSKorean;
  return language === 'ja' ? globalThis.ZavPOSJapanese : undefined;
}
