import type { SummaryCopy } from './summary-texts';

/** The summary that the main dashboard is built on; the page loads it first. */
export const base = () => globalThis.NalvoDashboardSummary!;

/** Its texts, of which there are fewer languages. */
export function sharedCopy(lang = 'en'): SummaryCopy {
  const { copy } = base();
  const key = lang === 'zh-CN' ? 'zh' : lang;
  return copy[Object.hasOwn(copy, key) ? key : 'en']!;
}
