/*
 * Starts translation with the layered dictionaries and publishes the `translation` object
 * globally.
 */
import { readDictionary } from './dictionary';
import { startTranslation, translation } from './i18n';

declare global {
  var VezERIR18a: typeof translation | undefined;
}

startTranslation(readDictionary);
globalThis.VezERIR18a = translation;
