/*
 * Publishes the Korean and Japanese tables as frozen globals, each parsed from its JSON by a
 * callback of its own.
 */
import { publishWhenUsed } from '../shared/when-used';
import { ja, ko } from './korean-japanese.prepared';

declare global {
  /** Korean and Japanese texts by their English ones. */
  var ZavPOSKorean: Readonly<Record<string, string>> | undefined;
  var ZavPOSJapanese: Readonly<Record<string, string>> | undefined;
}

publishWhenUsed('ZavPOSKorean', () => Object.freeze(JSON.parse(ko)));
publishWhenUsed('ZavPOSJapanese', () => Object.freeze(JSON.parse(ja)));
