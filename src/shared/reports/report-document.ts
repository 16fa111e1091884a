import type { Epoch } from '../records';
import type { ReportColumn, ReportRow } from './report-reply';

/** A report as a document that can be read, printed and sent. Its own words are English. */
export interface ReportDocument {
  title: string;
  store: { name: string; timezone: string };
  range: { label: string };
  /** "summary" puts the first sections side by side. */
  layout?: string;
  sections: DocumentSection[];
  notes: string[];
  /** Who asked for it. */
  operator: string;
  generated_at: Epoch;
}

export type DocumentSection =
  | { title: string; type: 'fields'; rows: { label: string; value: unknown; type: string }[] }
  | { title: string; type: 'table'; columns: ReportColumn[]; rows: ReportRow[] };
