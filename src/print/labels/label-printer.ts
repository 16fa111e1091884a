import { fromBase64, toBase64 } from '../../shared/base64';
import { encode } from './label-commands';
import { svg } from './label-picture';
import { geometry, LANGUAGES, SIZES, settings } from './label-settings';

/** Everything that depends on the size and the language of a sticker. */
export const labelPrinter = Object.freeze({
  SIZES,
  LANGUAGES,
  settings,
  geometry,
  svg,
  encode,
  fromBase64,
  toBase64,
});
