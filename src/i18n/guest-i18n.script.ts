import { guestTexts } from './guest-texts.prepared';
import { startTranslation, translation } from './i18n';
import { dictionaryOf } from './table-texts';

/** The same as i18n.js for guests, who load it over a poor network: all that they read, and nothing else. */
startTranslation(language => dictionaryOf(guestTexts, language));
globalThis.VezERIR18a = translation;
