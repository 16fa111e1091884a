import type { Markup } from '../../shared/page/html';
import { normalizePinyin } from './chinese-text';
import { createMenuIndex, type MenuData } from './menu-index';
import { labels, lineLabels, lineMarkup, type NamedCatalog, type NamedLine, type NameLabels } from './name-labels';
import type { NamedRow } from './name-record';
import { type CandidateSources, createPinyinCandidates, type PinyinCandidate } from './pinyin-candidates';
import { createSearchText } from './search-text';

/** Which of its names an item shows in the cashier's language, and how a Chinese one is found by its pinyin. */
export interface PosMenuLanguage {
  /** Names of an item or a combo. */
  labels(row: NamedRow | null | undefined, language?: string): NameLabels;
  /** Names of a line of a ticket or an order. */
  lineLabels(line: NamedLine, catalog?: NamedCatalog, language?: string): NameLabels;
  lineMarkup(line: NamedLine, catalog?: NamedCatalog, language?: string, prefix?: string): Markup;
  searchText(row: NamedRow): string;
  /** The menu that the register shows now; its Chinese names come first among the candidates. */
  setCatalog(data: MenuData, scope?: unknown): void;
  clearCatalog(): void;
  /** Chinese texts for typed pinyin, best first. */
  candidates(typed: unknown, limit?: number, offset?: number): readonly PinyinCandidate[];
  normalize(value: unknown): string;
}

/** Without the converter or the table, it does what it can. */
export function createPosMenuLanguage({
  converter,
  characters,
}: Pick<CandidateSources, 'converter' | 'characters'>): PosMenuLanguage {
  const menu = createMenuIndex(() => {
    candidates.forget();
    if (menu.names.length) converter?.prepare(menu.names);
  });
  const candidates = createPinyinCandidates({ menuNames: () => menu.names, converter, characters });
  return Object.freeze({
    labels,
    lineLabels,
    lineMarkup,
    searchText: createSearchText(converter),
    setCatalog: menu.set,
    clearCatalog: menu.clear,
    candidates: candidates.find,
    normalize: normalizePinyin,
  });
}
