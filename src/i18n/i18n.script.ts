import { startTranslation, translation } from './i18n';

declare global {
  var VezERIR18a: typeof translation | undefined;
}

startTranslation();
globalThis.VezERIR18a = translation;
