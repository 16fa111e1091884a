import { textsIn } from '../shared/text-table';
import { publishWhenUsed } from '../shared/when-used';
import indonesian from './texts/indonesian.tsv';

declare global {
  /** Indonesian texts by their English ones. */
  var ZavPOSIndonesian: Readonly<Record<string, string>> | undefined;
}

publishWhenUsed('ZavPOSIndonesian', () => Object.freeze(Object.fromEntries(textsIn(indonesian, 'id'))));
