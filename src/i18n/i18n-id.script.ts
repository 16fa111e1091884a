import { readTextTable, textsIn } from '../shared/text-table';
import indonesian from './texts/indonesian.tsv';

declare global {
  /** Indonesian texts by their English ones. */
  var ZavPOSIndonesian: Readonly<Record<string, string>> | undefined;
}

globalThis.ZavPOSIndonesian = Object.freeze(Object.fromEntries(textsIn(readTextTable(indonesian), 'id')));
