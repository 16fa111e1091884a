import office from '../../../src/i18n/texts/backoffice-labels.tsv';
import documents from '../../../src/i18n/texts/report-document-labels.tsv';
import summaries from '../../../src/i18n/texts/report-summary-labels.tsv';
import workspaces from '../../../src/i18n/texts/report-workspace-labels.tsv';
import { TRANSLATED, textsIn } from '../../../src/shared/text-table';

/** What files say in a language. The built-in fonts of PDF files have Latin letters only. */
export function reportWords(language: string | undefined): (english: string) => string {
  const known = TRANSLATED.find(code => code === language);
  if (!known) return english => english;
  const texts = new Map([office, workspaces, summaries, documents].flatMap(list => textsIn(list, known)));
  return english => texts.get(english) ?? english;
}
