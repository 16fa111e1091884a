import { textsIn } from '../shared/text-table';
import { publishWhenUsed } from '../shared/when-used';
import koreanAndJapanese from './texts/korean-japanese.tsv';

declare global {
  /** Korean and Japanese texts by their English ones. */
  var ZavPOSKorean: Readonly<Record<string, string>> | undefined;
  var ZavPOSJapanese: Readonly<Record<string, string>> | undefined;
}

publishWhenUsed('ZavPOSKorean', () => Object.freeze(Object.fromEntries(textsIn(koreanAndJapanese, 'ko'))));
publishWhenUsed('ZavPOSJapanese', () => Object.freeze(Object.fromEntries(textsIn(koreanAndJapanese, 'ja'))));
