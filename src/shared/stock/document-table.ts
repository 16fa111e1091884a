/*
 * Shows stock documents as table columns and writes them to a CSV file. What differs between kinds
 * comes in through ListedKind for the table and through reasonOf for the file. The table
 * translates and formats its values, while the file gets English headings and plain numbers. Both
 * take the status from statusLabel, so they agree on what counts as withdrawn.
 */
import { html, raw } from '../page/html';
import { downloadCsv } from '../screen/csv';
import type { Column } from '../screen/data-table';
import type { Services } from '../screen/services';
import { numberTitle, type StoredDocument, statusLabel } from './document-form';

/** A document as the list of its kind has it. */
export interface ListedDocument extends StoredDocument {
  item_count: number;
  total_quantity: number;
  total_amount: number;
  update_time: number;
}

/** In what the lists of ingredients and of goods differ. */
interface ListedKind<Row> {
  number: (row: Row) => string;
  type: (row: Row) => string;
  /** Something got lost, or turned up. */
  isWarned: (row: Row) => boolean;
  /** Names the suppliers' column; what was lost or found has none. */
  way: 'In' | 'Out' | null;
  /**
   * Asked only when way is set, since the column is missing otherwise.
   */
  supplier: (row: Row) => string | null | undefined;
}

type Texts = Pick<Services, 'tr' | 'languageText' | 'number' | 'stockNumber' | 'idr' | 'dateTime'>;

export function documentColumns<Row extends ListedDocument>(page: Texts, kind: ListedKind<Row>): Column<Row>[] {
  const { tr, number, stockNumber, idr, dateTime } = page;
  // Marks the type and the quantity alike, so a warned row stands out in both columns.
  const warned = (row: Row, text: string) =>
    html`<span${raw(kind.isWarned(row) && html` class="warning"`)}>${text}</span>`;
  // Gives eleven columns, or ten when way is null. Status has to stay last, because the test finds
  // it by that place.
  return [
    { title: numberTitle(page), cell: row => html`<strong>${kind.number(row)}</strong>`, isName: true },
    { title: tr('Type'), cell: row => warned(row, tr(kind.type(row))) },
    { title: tr('Time'), cell: ({ document_time }) => html`${dateTime(document_time)}` },
    ...(kind.way ? [{ title: tr(kind.way), cell: (row: Row) => html`${kind.supplier(row)}`, isName: true }] : []),
    { title: tr('Item'), figure: true, cell: ({ item_count }) => html`${number(item_count)}` },
    { title: tr('Qty'), figure: true, cell: row => warned(row, stockNumber(row.total_quantity)) },
    { title: tr('Total Amount'), figure: true, cell: ({ total_amount }) => html`${idr(total_amount)}` },
    { title: tr('Operator'), cell: ({ operator_name }) => html`${operator_name}`, isName: true },
    { title: tr('Operation Time'), cell: ({ update_time }) => html`${dateTime(update_time)}` },
    { title: tr('Memo'), cell: ({ notes }) => html`${notes}`, isName: true },
    {
      title: tr('Status'),
      // A false value adds no class, so only a document in force is painted as posted.
      cell: row => html`<span class="badge ${isInForce(row) && 'posted'}">${tr(statusLabel(row))}</span>`,
    },
  ];
}

/** A withdrawn document moved nothing in the end, also while the service still calls it posted. */
function isInForce({ status, withdrawn_time }: StoredDocument): boolean {
  // The status alone isn't enough: posted with a withdrawn_time of 1000 gives false.
  return status === 'posted' && !withdrawn_time;
}

export function downloadDocuments<Row extends ListedDocument>(
  { storeDateTimeInput }: Pick<Services, 'storeDateTimeInput'>,
  fileName: string,
  rows: readonly Row[],
  reasonOf: (row: Row) => string,
): void {
  // Each row's values must keep the order of the headings: four, five and two make the eleven.
  // Unlike in the table, the supplier's column is there for every kind.
  downloadCsv(fileName, [
    ['No', 'Type', 'Time', 'Supplier', 'Item', 'Qty', 'Total Amount', 'Operator', 'Operation Time', 'Memo', 'Status'],
    ...rows.map(row => [
      ...[row.document_number, reasonOf(row), storeDateTimeInput(row.document_time), row.supplier_name],
      ...[row.item_count, row.total_quantity, row.total_amount, row.operator_name, storeDateTimeInput(row.update_time)],
      ...[row.notes, statusLabel(row)],
    ]),
  ]);
}
