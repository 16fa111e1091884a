import type { Row } from '../demo/demo-business';
import { ServiceError } from '../service-error';

/** Refuses a change that rests on an older version of the row. */
export function requireVersion(row: Row, expected: unknown): void {
  if (expected !== undefined && Number(expected) !== row.update_time)
    throw new ServiceError(409, 'RECORD_CHANGED', 'Somebody else has changed this record. Open it again.');
}
