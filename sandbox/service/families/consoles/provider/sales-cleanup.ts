/*
 * Lets a system owner delete one outlet's orders of a chosen time in two requests. The preview
 * resolves outlet and range, gathers the orders with their dependent records, and gives scope,
 * phrase and record versions to keepPreview, whose token goes out with the counts. The purge hands
 * token and typed phrase to deletePreviewed, along with one callback that reads the versions and
 * one that deletes. Both requests gather through salesData, so preview and deletion select records
 * by the same rules.
 */
import { money, sum } from '../../../../../src/shared/money/money';
import type { Store } from '../../../../../src/shared/records';
import type {
  SalesCleanupPreview,
  SalesCleanupReceipt,
} from '../../../../../src/shared/requests/service/consoles/provider';
import { DEFAULT_TIME_ZONE, epochAt } from '../../../../../src/shared/time/wall-clock';
import type { OrderRow } from '../../../bills';
import type { ClientCompany } from '../../../company-access';
import type { Row } from '../../../demo/demo-business';
import { deletePreviewed, keepPreview } from '../../../previewed-deletion';
import { noteProviderWork } from '../../../provider-audit';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes, type Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import type { Fields } from '../../../store/records';
import { requireSystemOwner } from './provider-access';
import { countsOf, deleteSales, type SalesScope, salesData, versionsOf } from './sales-data';

const KIND = 'sales-data';
/**
 * salesData sorts by falling create_time, so the sample holds the newest orders of the range,
 * while totals and counts cover all of them.
 */
const SAMPLES = 12;
/**
 * Only text for the operator: what is really deleted follows from BY_ORDER and deleteSales, so a
 * change there may call for one here.
 */
const RETAINED = [
  'immutable audit history',
  'customer and member profiles',
  'reservations',
  'closed shifts',
  'catalog and configuration',
];

/** Deletes an outlet's orders of a time: first a preview that counts them, then exactly those. */
export const salesCleanup: Family = service =>
  newRoutes()
    .post('/api/provider/sales-data-cleanup/preview', async c => {
      requireSystemOwner(c.var.account);
      const { company, store, scope } = scopeOf(service, await bodyFields(c));
      const data = salesData(service, scope);
      const { orders } = data;
      // One order of an outlet named Harbor gives "DELETE 1 ORDER OF HARBOR", none gives "DELETE 0
      // ORDERS OF HARBOR".
      const phrase = `DELETE ${orders.length} ${orders.length === 1 ? 'ORDER' : 'ORDERS'} OF ${store.name.toUpperCase()}`;
      const preview = { kind: KIND, scope, phrase };
      const total = (field: 'grand_total' | 'paid_total') => money(sum(orders.map(order => Number(order[field] ?? 0))));
      return {
        data: {
          ...namesOf(company, store),
          related: countsOf(data),
          totals: { grand_total: total('grand_total'), paid_total: total('paid_total') },
          status_counts: countedBy(orders, 'status'),
          channel_counts: countedBy(orders, 'channel'),
          sample_orders: orders.slice(0, SAMPLES).map(sampleOf),
          retained_records: RETAINED,
          confirmation_phrase: phrase,
          preview_token: keepPreview(service, c.var.account.user.id, preview, versionsOf(data)),
        },
      };
    })
    .post('/api/provider/sales-data-cleanup/purge', async c => {
      requireSystemOwner(c.var.account);
      const { user } = c.var.account;
      // Outlet and range are not read from this body: the callbacks get them as the scope that was
      // kept with the preview.
      const { preview_token: token, confirmation: phrase } = await bodyFields(c);
      const receipt = deletePreviewed<SalesScope, SalesCleanupReceipt>(
        service,
        user.id,
        { kind: KIND, token, phrase },
        {
          find: scope => versionsOf(salesData(service, scope)),
          remove: scope => {
            const store = service.records.get<Store & Row>('stores', scope.store_id)!;
            const company = service.records.get<ClientCompany>('companies', store.company_id)!;
            const data = salesData(service, scope);
            // The counts describe the rows gathered before the deletion; deleteSales needs those
            // same rows to know what to take back, and adds what it restored.
            const changes = { ...countsOf(data), ...deleteSales(service, data) };
            const about = { entity_type: 'store', entity_id: store.id, company_name: company.brand_name };
            // Noted after the deletion, so a deletion that throws leaves no note of success.
            noteProviderWork(service, user, { action: 'sales_data_deleted', ...about });
            return { deleted_orders: data.orders.length, ...namesOf(company, store), changes };
          },
        },
      );
      return { data: receipt, message: 'The sales data is deleted.' };
    });

function scopeOf({ records }: Service, { company_id, store_id, from_local, to_local }: Fields) {
  const company = records.get<ClientCompany>('companies', Number(company_id));
  const store = records.get<Store & Row>('stores', Number(store_id));
  // An unknown outlet and one of another company get the same answer.
  if (!company || store?.company_id !== company.id) throw notFound('This outlet');
  const [from, to] = [from_local, to_local].map(text => secondOf(String(text ?? ''), store.timezone));
  // Negated so that NaN, which fails every comparison, is refused too. Equal times pass and span
  // one second, because of the 999 ms added below.
  if (!(from! <= to!))
    throw new ServiceError(422, 'INVALID_RANGE', 'Choose a time to begin with, and a later one to end.');
  // The last second counts to its end.
  return { company, store, scope: { store_id: store.id, from: from!, to: to! + 999 } };
}

/** Browsers leave seconds out when there are none. */
function secondOf(local: string, timeZone = DEFAULT_TIME_ZONE): number {
  // With 09:30:15 the minute goes to epochAt and 15 adds 15000 ms; with 09:30 the default adds
  // nothing. Text that does not match leaves the minute empty.
  const [, minute = '', seconds = '0'] = /^(\d{4}-\d\d-\d\dT\d\d:\d\d)(?::(\d\d))?/.exec(local) ?? [];
  return epochAt(minute, timeZone) + Number(seconds) * 1000;
}

function namesOf(company: ClientCompany, store: Store) {
  return {
    company: { name: company.brand_name },
    store: { name: store.name, timezone: store.timezone ?? DEFAULT_TIME_ZONE },
  };
}

/**
 * Values a, b, a give { a: 2, b: 1 }; a value that no order has is absent, not 0.
 */
function countedBy(orders: OrderRow[], field: 'status' | 'channel'): Record<string, number> {
  const counts: Record<string, number> = {};
  for (const { [field]: value } of orders) counts[value] = (counts[value] ?? 0) + 1;
  return counts;
}

/**
 * Picks these six fields so that lines, payments and the rest of an order stay out of the preview.
 */
function sampleOf({
  order_number,
  create_time,
  status,
  channel,
  grand_total,
  paid_total,
}: OrderRow): SalesCleanupPreview['sample_orders'][number] {
  return { order_number, create_time, status, channel, grand_total, paid_total };
}
