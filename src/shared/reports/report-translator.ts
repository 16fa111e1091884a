/*
 * Finds the words of a report in globally registered tables, asked in the order the caller gives,
 * and falls back on the page's `tr`. The returned function reads the tables and the language anew
 * at each call, so it follows a later change of either.
 */
import type { Translate } from '../screen/services';
import { ownText } from '../texts/own-words';

/** Where a report looks for its wording before it asks the page. */
export type WordingSource = 'reviewed' | 'summary' | 'workspace' | 'document' | 'codes';

const SOURCES: Record<WordingSource, (english: string, language: string) => string | null | undefined> = {
  reviewed: (english, language) => globalThis.NalvoBackofficeLanguage?.translate(english, language),
  summary: (english, language) => entryOf(globalThis.NalvoReportSummaryLabels, english, language),
  workspace: (english, language) => entryOf(globalThis.NalvoWorkspaceReportLabels, english, language),
  document: (english, language) => entryOf(globalThis.NalvoReportDocumentLabels, english, language),
  // What the service calls a state, in English.
  codes: english => entryOf(globalThis.NalvoReportDocumentLabels, english, 'en'),
};

/** The words of a report: its sources in their order, then the page's own translation. */
export function reportTranslator(sources: readonly WordingSource[], tr: Translate): (english: string) => string {
  const textIn = (english: string, language: string) => {
    for (const source of sources) {
      const text = SOURCES[source](english, language);
      // An empty text counts as missing too, and the next source is asked.
      if (text) return text;
    }
    return undefined;
  };
  return english => {
    const text = textIn(english, reportLanguage());
    // `ownText` also gets a lookup by language, in which a miss ends in `tr` as well.
    return text ? ownText(text, language => textIn(english, language) ?? tr(english)) : tr(english);
  };
}

export function reportLanguage(): string {
  return globalThis.VezERIR18a?.lang ?? 'en';
}

type Labels = Readonly<Record<string, Readonly<Record<string, string>> | undefined>>;

function entryOf(labels: Labels | undefined, english: string, language: string): string | undefined {
  // Own keys only: a label such as 'constructor' would otherwise find what every object inherits.
  const table = labels && Object.hasOwn(labels, language) ? labels[language] : undefined;
  return table && Object.hasOwn(table, english) ? table[english] : undefined;
}
