import { textsIn } from '../texts/text-table';

type Labels = Readonly<Record<string, string>>;

/** English texts, and codes of the service, by language. */
export type ReportLabels = Readonly<Partial<Record<'en' | 'id' | 'zh-CN', Labels>>>;

declare const module: { exports: unknown } | undefined;

/** Hands a list of texts to the page; outside of one, whoever loads the script gets it as its export. */
export function publishLabels(
  name: 'NalvoReportSummaryLabels' | 'NalvoWorkspaceReportLabels' | 'NalvoReportDocumentLabels',
  list: string,
  codes?: Labels,
): void {
  const tables = (['id', 'zh-CN'] as const).map(language => [
    language,
    Object.freeze(Object.fromEntries(textsIn(list, language))),
  ]);
  const labels: ReportLabels = Object.freeze({ ...(codes && { en: codes }), ...Object.fromEntries(tables) });
  if (typeof module === 'object' && module?.exports) module.exports = labels;
  else globalThis[name] = labels;
}
