/*
 * Serves one set of routes for all the record collections, with the collection's name taken from
 * the path. Each request first passes `allowedType`, which rejects unknown collections and checks
 * the right for the action. Single records are then fetched through `ownRow`, so a record out of
 * the person's reach looks the same as one that doesn't exist. Writes go through `storedFields`,
 * and changes and deletions can carry the `update_time` last seen, to avoid overwriting someone
 * else's work.
 */
import { createHash, randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { PermissionAction } from '../../../src/shared/records';
import { companyFor, requireRight, requireStore } from '../access';
import type { Account } from '../accounts';
import type { Row } from '../demo/demo-business';
import { deviceWorkOf, rememberMade, serviceId } from '../device-work';
import { bodyFields } from '../request-body';
import { RESOURCE_TYPES, REVALIDATED, type ResourceType } from '../resource-types';
import { type Family, newRoutes, type RequestContext, type Service } from '../service';
import { notFound, ServiceError } from '../service-error';
import type { Fields } from '../store/records';

/** The generic record collections: list, read, create, change and delete. */
export const resources: Family = service =>
  newRoutes()
    .get('/api/resources/:type', c => {
      const type = c.req.param('type');
      // Turned into text once, so that the hash below covers exactly what is sent.
      const body = JSON.stringify(listReply(service, c.var.account, type, c.req.query()));
      if (!REVALIDATED.has(type) || !c.req.header('X-POS-Catalog-Revalidate'))
        return c.body(body, 200, { 'Content-Type': 'application/json' });
      const etag = `"pos-catalog-${createHash('sha256').update(body).digest('hex')}"`;
      // The list is still built and hashed for a match; what a 304 saves is sending it.
      if (c.req.header('If-None-Match') === etag) return c.body(null, 304, { ETag: etag });
      return c.body(body, 200, { 'Content-Type': 'application/json', ETag: etag });
    })
    .get('/api/resources/:type/:id{-?\\d+}', c => {
      const { type, id } = c.req.param();
      allowedType(c.var.account, type, 'read');
      return c.json({ data: ownRow(service, c, type, id) });
    })
    .post('/api/resources/:type', async c => {
      const { account } = c.var;
      const type = c.req.param('type');
      const { publicId } = allowedType(account, type, 'create');
      const fields = storedFields(account, await bodyFields(c));
      const company_id = companyFor(account, c.req.query('company_id') ?? fields.company_id);
      const named = publicId ? { public_id: randomUUID() } : {};
      // The order of the spreads matters: the generated `public_id` and the checked `company_id`
      // come last and win over what the body holds.
      const data = service.records.create(type, { ...fields, ...named, company_id });
      const work = deviceWorkOf(c);
      // Has to follow the creation, because it records the new row's id.
      if (work) rememberMade(service, type, work.deviceId, work.capturedAt, data.id);
      return c.json({ data }, 201);
    })
    .patch('/api/resources/:type/:id{-?\\d+}', async c => {
      const { account } = c.var;
      const { type, id } = c.req.param();
      allowedType(account, type, 'update');
      const body = await bodyFields(c);
      const row = ownRow(service, c, type, id);
      // Comes after `ownRow`, so a record out of reach answers "not found" and not "changed".
      requireVersion(row, body.expected_update_time);
      // The company is dropped, so a change can't move a record to another one.
      const { company_id: _kept, ...fields } = storedFields(account, body);
      return c.json({ data: service.records.change(type, row, fields) });
    })
    .delete('/api/resources/:type/:id{-?\\d+}', c => {
      const { type, id } = c.req.param();
      allowedType(c.var.account, type, 'delete');
      const row = ownRow(service, c, type, id);
      requireVersion(row, c.req.query('expected_update_time'));
      service.records.remove(type, row);
      return c.body(null, 204);
    });

function allowedType(account: Account, type: string, action: PermissionAction): ResourceType {
  // `hasOwn` keeps inherited names such as `constructor` from passing as collections.
  const found = Object.hasOwn(RESOURCE_TYPES, type) && RESOURCE_TYPES[type];
  if (!found) throw notFound(`The collection "${type}"`);
  requireRight(account, found.right, action);
  return found;
}

function listReply(service: Service, account: Account, type: string, query: Record<string, string>): Fields {
  const { parent } = allowedType(account, type, 'read');
  const company = companyFor(account, query.company_id);
  const store = requireStore(account, query.store_id);
  const ids = query.ids?.split(',').map(Number);
  // Reach and parent are filtered before paging, so the total counts only rows that this person
  // may see. Rows without a `sort_order` sort as 0.
  const rows = service.records
    .list(type, { company, store, ids })
    .filter(row => reaches(account, type, row))
    .filter(row => !parent || !query.parent_id || row[parent] === Number(query.parent_id))
    .sort((a, b) => Number(a.sort_order ?? 0) - Number(b.sort_order ?? 0));
  return query.page_size ? pageOf(rows, Number(query.page ?? 1), Number(query.page_size)) : { data: rows };
}

function pageOf(rows: Row[], page: number, size: number): Fields {
  // `Number` turns text such as `abc` into NaN, which fails here too.
  if (!(Number.isInteger(page) && page > 0 && Number.isInteger(size) && size > 0))
    throw new ServiceError(400, 'INVALID_PAGINATION', 'The page and its size must be whole numbers above 0.');
  // Page 2 of 45 rows at size 20 takes places 20 to 39, out of 3 pages. A page past the end is
  // empty, and an empty list still has one page.
  const data = rows.slice((page - 1) * size, page * size);
  return { data, meta: { page, page_count: Math.max(1, Math.ceil(rows.length / size)), total: rows.length } };
}

function ownRow(service: Service, c: Context<RequestContext>, type: string, id: string): Row {
  const row = service.records.get(type, serviceId(service, c, type, Number(id)));
  if (!row || !reaches(c.var.account, type, row)) throw notFound('This record');
  return row;
}

/** Rows of the person's own company, and of the outlets that they work in. */
function reaches(account: Account, type: string, row: Row): boolean {
  if (row.company_id !== companyFor(account, row.company_id)) return false;
  // A store's row is itself the outlet, so its own id is compared. Rows without a store are open
  // to the whole company.
  const store = type === 'stores' ? row.id : row.store_id;
  return store === undefined || store === null || account.stores.some(({ id }) => id === store);
}

function requireVersion(row: Row, expected: unknown): void {
  // The check is optional: without an expected time the change goes ahead. `Number` is needed
  // because a deletion sends it as query text.
  if (expected !== undefined && Number(expected) !== row.update_time)
    throw new ServiceError(409, 'RECORD_CHANGED', 'Somebody else has changed this record. Open it again.');
}

/** What the service sets itself can't be written; lists and records below a `_json` name are kept as text. */
function storedFields(account: Account, body: Fields): Fields {
  // Names taken out here never reach the store. `menu_access` is taken out too, but returns under
  // its `_json` name and becomes text in the loop below.
  const { id, public_id, create_time, update_time, delete_time, expected_update_time, menu_access, ...fields } = body;
  // Checked only if sent, so a change that doesn't mention the store leaves it as it was.
  if ('store_id' in fields) fields.store_id = requireStore(account, fields.store_id) ?? null;
  if (menu_access) fields.menu_access_json = menu_access;
  for (const [name, value] of Object.entries(fields))
    if (name.endsWith('_json') && value && typeof value === 'object') fields[name] = JSON.stringify(value);
  return fields;
}
