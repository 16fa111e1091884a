/*
 * Builds the menu language and publishes it as a global; the converter is read once here, the
 * characters when asked for.
 */
import { createPosMenuLanguage } from './pos-menu-language';

export const posMenuLanguage = createPosMenuLanguage({
  converter: globalThis.NalvoPinyinConverter,
  characters: () => globalThis.NalvoPinyinCharacters,
});
globalThis.NalvoPosMenuLanguage = posMenuLanguage;

declare global {
  var NalvoPosMenuLanguage: typeof posMenuLanguage | undefined;
}
