import office from '../../../src/i18n/texts/backoffice-labels.tsv';
import documents from '../../../src/i18n/texts/report-document-labels.tsv';
import summaries from '../../../src/i18n/texts/report-summary-labels.tsv';
import workspaces from '../../../src/i18n/texts/report-workspace-labels.tsv';
import { wordsIn } from '../texts';

/** What files say in a language. The built-in fonts of PDF files have Latin letters only. */
export function reportWords(language: string | undefined): (english: string) => string {
  return wordsIn([office, workspaces, summaries, documents], language);
}
