import { ownTable } from '../../../shared/texts/own-words';
import type { SummaryCopy } from './summary-texts';

/** The summary that the main dashboard is built on; the page loads it first. */
export const base = () => globalThis.NalvoDashboardSummary!;

/** Its texts, of which there are fewer languages. */
export function sharedCopy(lang = 'en'): SummaryCopy {
  return ownTable(base().copy, lang);
}
