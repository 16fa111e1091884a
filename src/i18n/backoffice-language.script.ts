import { entries, isMerchantColumn, labels, translate } from './backoffice-language';

export const backofficeLanguage = {
  get entries() {
    return entries();
  },
  labels,
  translate,
  isMerchantColumn,
};

declare const module: { exports: unknown } | undefined;

declare global {
  var NalvoBackofficeLanguage: typeof backofficeLanguage | undefined;
}

// Outside a page, whoever loads the script gets the same operations as its export.
if (typeof module === 'object' && module?.exports) module.exports = backofficeLanguage;
else globalThis.NalvoBackofficeLanguage = backofficeLanguage;
