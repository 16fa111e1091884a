import { state } from '../../../shell/state';

/** A record as the service lists it. */
export interface RecordRow {
  id?: number;
  name?: string;
  [field: string]: unknown;
}

/** The rows of a type, for fields that offer them. */
export type RowsOf = (type: string) => readonly RecordRow[];

/** The outlet's lists as far as they have been read. */
export const readRows: RowsOf = type => {
  const key = type === 'users' ? 'users' : `${type}:${state.storeId}:`;
  return (state.cache[key] as RecordRow[] | undefined) ?? [];
};
