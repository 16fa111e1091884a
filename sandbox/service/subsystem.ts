import type { RecordType } from '../../src/shared/requests/service/records';
import type { CollectionOf } from './rows/collections';
import type { KnownDocument } from './rows/documents';
import type { Report } from './rows/reports';
import type { Family, Service } from './service';

/**
 * What the service answers for one subsystem. Most of it is rows; a family of its own answers what is special, and
 * comes before the rows. A whole example, in families/loyalty/index.ts:
 *
 *     export const loyalty: Subsystem = {
 *       families: [memberWallets],
 *       // GET, POST /api/coupons and PATCH, DELETE /api/coupons/ID, for the fields of `RecordTypes` (src/shared/requests)
 *       collections: { coupons: { path: '/api/coupons', right: 'vouchers', fields: { value: 'number' } } },
 *       // GET and PUT of one record an outlet, which stands in `SettingsRecords` there
 *       documents: { 'payment-methods': { path: '/api/payment-methods', right: 'settings' } },
 *       // GET, and GET …/export as a workbook
 *       reports: [
 *         {
 *           path: '/api/reports/coupons',
 *           columns: { name: ['Coupon', 'text'], used: ['Used', 'number'] },
 *           totals: ['used'],
 *           sql: `SELECT body ->> 'name' AS name, body ->> 'used_count' AS used FROM coupons
 *             WHERE store_id = @store AND body ->> 'create_time' BETWEEN @from AND @to`,
 *         },
 *       ],
 *     };
 */
export interface Subsystem {
  /** Answer everybody, or check by themselves who asks. */
  open?: Family[];
  /** Answer people who are signed in. */
  families?: Family[];
  /** By the type of their rows. */
  collections?: { [Type in RecordType]?: CollectionOf<Type> };
  /** By the type of their rows, whose ids are those of outlets, companies or people. */
  documents?: Record<string, KnownDocument>;
  reports?: Report[];
  /** Fields that rows are found by, for types that grow with every day. */
  indexes?: Record<string, string[]>;
  /** Queries that reports stand on, by the name that their SQL calls them. */
  views?: Record<string, string>;
}

/** Readies the store for what the subsystems ask of it. */
export function prepareStore({ records }: Service, subsystems: Subsystem[]): void {
  for (const { collections, documents, indexes, views } of subsystems) {
    for (const type of Object.keys({ ...collections, ...documents })) records.index(type, []);
    for (const [type, fields] of Object.entries(indexes ?? {})) records.index(type, fields);
    for (const [name, sql] of Object.entries(views ?? {})) records.view(name, sql);
  }
}
