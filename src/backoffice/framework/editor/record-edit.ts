import type { FieldDefinition } from './form-definitions';
import type { RecordRow, RowsOf } from './record-row';

/** A record while its dialog is open. */
export interface RecordEdit {
  readonly type: string;
  readonly isTax: boolean;
  /** Null until the service has made the record: the next press then changes it, and makes no second one. */
  id: number | null;
  /** As it was when the dialog opened. */
  readonly record: RecordRow;
  readonly fields: readonly FieldDefinition[];
  readonly rows: RowsOf;
  /** The records that were there when the dialog opened. */
  readonly known: readonly RecordRow[];
  /** Something was sent, and not all that belongs to the record is known to be saved. */
  isHalfSaved: boolean;
  /** With which a new employee unlocks the register. */
  pin?: { name: string; code: string };
  readonly uploaded: Set<File>;
}

/** What is sent of a record. */
export type RecordBody = Record<string, unknown>;
