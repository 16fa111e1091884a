import { readTextTable, textsIn } from '../shared/text-table';
import koreanAndJapanese from './texts/korean-japanese.tsv';

declare global {
  /** Korean and Japanese texts by their English ones. */
  var ZavPOSKorean: Readonly<Record<string, string>> | undefined;
  var ZavPOSJapanese: Readonly<Record<string, string>> | undefined;
}

const table = readTextTable(koreanAndJapanese);
globalThis.ZavPOSKorean = Object.freeze(Object.fromEntries(textsIn(table, 'ko')));
globalThis.ZavPOSJapanese = Object.freeze(Object.fromEntries(textsIn(table, 'ja')));
