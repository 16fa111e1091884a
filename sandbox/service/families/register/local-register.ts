/*
 * Serves registers that work from a database of their own: the outlet's revisions, the records
 * changed in a span, the rules to sell by and a grant for a device. Each route except the
 * acknowledgement first resolves its outlet and fails with 400 if there is none. The changes route
 * reduces the log to distinct records and hands out their keys in pages, not the records
 * themselves.
 */
import type { Context } from 'hono';
import type { OperationReason, Promotion, SeasonalPrice, Store } from '../../../../src/shared/records';
import type { ChangePage, LocalPolicy } from '../../../../src/shared/requests/service/local-register';
import { requireStore } from '../../access';
import { linkProof, needsCashier } from '../../cashier-proofs';
import type { Row } from '../../demo/demo-business';
import { nextSequence } from '../../device-work';
import { followedRecords, typesOf } from '../../live/followed-records';
import { revisionsOf } from '../../live/outlet-events';
import { pointRulesOf } from '../../member-book';
import { outletData } from '../../outlet-data';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes, type RequestContext } from '../../service';
import { ServiceError } from '../../service-error';

const A_PAGE = 200;
/**
 * Seven days, 604,800,000 ms.
 */
const GRANTED_MS = 7 * 86_400_000;

/** What a register that works from its own database asks for beside the outlet's records. */
export const localRegister: Family = service => {
  const { records, changes, now } = service;
  // A caller that passes undefined gets the default as well, so a grant whose body has no store_id
  // falls back to the one in the query.
  const outletOf = (c: Context<RequestContext>, asked: unknown = c.req.query('store_id')) => {
    const outlet = records.get<Store & Row>('stores', requireStore(c.var.account, asked) ?? 0);
    if (!outlet) throw new ServiceError(400, 'OUTLET_REQUIRED', 'Choose an outlet.');
    return outlet;
  };
  return (
    newRoutes()
      .get('/api/pos/local-revision', c => ({ data: revisionsOf(service, outletOf(c)) }))
      /** Which records changed in a span, each once. */
      .get('/api/pos/local-changes', c => {
        const { scope, since, until, cursor } = queryOf(c);
        const { id: store, company_id } = outletOf(c);
        const [from, to] = [Number(since), Number(until)];
        // A missing or unreadable since or until becomes NaN, which isn't a safe integer, so it
        // ends here instead of passing for an open span.
        if ((scope !== 'catalog' && scope !== 'orders') || !Number.isSafeInteger(from) || !Number.isSafeInteger(to))
          throw new ServiceError(400, 'INVALID_SPAN', 'Say which changes: scope, since and until.');
        // When the log no longer reaches back to since, a list would have gaps, so the register is
        // told to reset.
        if (!changes.reaches(from)) return { data: { reset: true } };
        const span = changes.after(from, { company: company_id!, store, types: typesOf(scope), until: to });
        // A set compares objects by identity, so the keys are text. Item 4 changed three times and
        // order 7 once leave two keys; types that registers don't follow yield none.
        const keys = new Set(span.flatMap(({ type, record_id }) => changedRecord(type, record_id) ?? []));
        // The cursor is the JSON of an earlier next; without one the first page starts at 0. It is
        // a position in a list built anew for each request, so since and until must stay the same
        // from page to page.
        const start = Number((JSON.parse(cursor || '{}') as { start?: number }).start ?? 0);
        const page = [...keys].slice(start, start + A_PAGE).map(key => JSON.parse(key) as ChangedRecord);
        // With 450 keys the pages start at 0, 200 and 400; the last has 50 and a next of null.
        // Exactly 400 keys end with the second page.
        const next = keys.size > start + A_PAGE ? { start: start + A_PAGE } : null;
        return { data: { changes: page, next } };
      })
      .get('/api/pos/local-policy', c => {
        const outlet = outletOf(c);
        const { rows, salesOptions } = outletData(service, c);
        const data: LocalPolicy = {
          protocol: 1,
          fees: rows<LocalPolicy['fees'][number]>('fees'),
          seasonalPrices: rows<SeasonalPrice>('seasonal-prices'),
          operationReasons: rows<OperationReason>('operation-reasons'),
          rules: salesOptions().salesSettings?.rules,
          promotions: rows<Promotion>('promotions'),
          birthdayBenefit: null,
          pointRules: pointRulesOf(service, outlet),
          revision: revisionsOf(service, outlet),
          nextSequence: nextSequence(service, c.req.query('device_id') ?? '', c.var.account.user.id),
        };
        return { data };
      })
      .post('/api/pos/local-ack', c => c.body(null, 204))
      .post('/api/pos/local-grant', async c => {
        const { store_id, device_id, public_key } = await bodyFields(c);
        const { id } = outletOf(c, store_id);
        const device = { store_id: id, device_id: String(device_id), public_key: String(public_key) };
        const { account } = c.var;
        const expires = now() + GRANTED_MS;
        // The proof runs out together with the grant. For an account that needs no cashier this is
        // false, and the answer leaves the field out.
        const lan_proof = needsCashier(account.permissions) && linkProof(service, account, expires);
        return { data: { ...device, user_id: account.user.id, expires, ...(lan_proof && { lan_proof }) } };
      })
  );
};

type ChangedRecord = NonNullable<ChangePage['changes']>[number];

/** What registers keep as lists; everything else belongs to the outlet's settings. */
const LISTS = ['orders', 'items', 'categories', 'options', 'variants', 'combos', 'fees', 'members', 'reservations'];

/** As text, for a set. */
function changedRecord(type: string, id: number): string | undefined {
  if (!followedRecords[type] || type === 'qr-requests') return undefined;
  // Shifts share one key whatever their id, so any number of changed shifts is reported once, as a
  // whole section.
  if (type === 'register-shifts') return JSON.stringify({ section: 'registerShifts', record_key: '$' });
  const isRow = LISTS.includes(type);
  // Item 12 becomes section items with key 12, while a type outside the lists becomes
  // configuration with key $, so many changed settings make one entry.
  return JSON.stringify({ section: isRow ? type : 'configuration', record_key: isRow ? id : '$' });
}
