import { reportTranslator } from '../../../shared/reports/report-translator';

/** Words of documents: their own come first, and codes have English ones too. */
export const t = reportTranslator(
  ['document', 'summary', 'workspace', 'codes'],
  text => globalThis.VezERIR18a?.t(String(text)) ?? String(text),
);
