import { publishWhenUsed } from '../shared/when-used';
import { id } from './indonesian.prepared';

declare global {
  /** Indonesian texts by their English ones. */
  var ZavPOSIndonesian: Readonly<Record<string, string>> | undefined;
}

publishWhenUsed('ZavPOSIndonesian', () => Object.freeze(JSON.parse(id)));
