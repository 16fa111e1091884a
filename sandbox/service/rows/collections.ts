import { createHash, randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import type { Resource } from '../../../src/shared/records';
import type {
  BesideList,
  OwnAddress,
  RecordType,
  RecordTypes,
  SentRecord,
} from '../../../src/shared/requests/service/records';
import { companyFor, requireRight, requireStore } from '../access';
import type { Account } from '../accounts';
import type { Row } from '../demo/demo-business';
import { noteMade, serviceId } from '../device-work';
import { bodyFields } from '../request-body';
import { newRoutes, type RequestContext, type Routes, type Service } from '../service';
import { notFound, ServiceError } from '../service-error';
import type { Listing } from '../store/record-filter';
import type { Fields } from '../store/records';
import { freeFrom, requireDeletable, requireIdle } from './deletions';
import { requireVersion } from './versions';
import { type WorkbookColumns, workbookOf } from './workbook';

/** A kind of record that people list, make, change and delete: at /api/resources/TYPE, and at an address of its own. */
export interface Collection<Kept extends Row = Row, Path = string, Beside = object> {
  path?: Path;
  /** The right that its rows fall under. */
  right: Resource;
  /** Whoever is signed in may read it, as registers do. */
  readable?: true;
  /** What fields are kept as where forms send texts. All others are kept as they come. */
  fields?: { [Field in NameOf<Kept>]?: 'number' | 'flag' };
  /** What a new row can't do without. */
  required?: NameOf<Kept>[];
  /** What a new row has unless its maker says otherwise. */
  initial?: Partial<Kept>;
  /** The field that names the row it belongs to; lists can be asked for one such row. */
  parent?: NameOf<Kept>;
  /** Customers' addresses name the row by a public id. */
  publicId?: true;
  /** Registers keep the list and ask about it again by its entity tag. */
  revalidated?: true;
  /** Follows every write, as part of it: a refusal thrown here undoes it. */
  written?(write: Write<Kept>): void;
  /** What a list's reply holds beside its rows. */
  beside?: (service: Service, account: Account) => Beside;
  /** What readers see of rows besides what is kept, such as names and counts; `store` is the outlet that they ask for. */
  shown?: (service: Service, rows: Kept[], store?: number) => Kept[];
  /** Offers the rows that hold the text `q` as a workbook, below its addresses at "/export". */
  workbook?: WorkbookColumns;
  /** What its worksheet is called, where the import looks for it by name. */
  worksheet?: string;
  /** The rows that its query leaves besides `q`. */
  exported?: (service: Service, rows: Kept[], query: Record<string, string>) => Fields[];
}

type NameOf<Kept> = keyof Kept & string;

/** Named by the record that the pages know: a field that is called otherwise here doesn't compile. */
export type CollectionOf<Type extends RecordType> = Collection<KeptRow<Type>, OwnAddress<Type>, BesideList<Type>>;

/** A record as it is kept, with what all of them have. */
export type KeptRow<Type extends RecordType> = Plain<
  RecordTypes[Type] & Omit<SentRecord<Type>, keyof RecordTypes[Type] | 'expected_update_time'> & OwnFields
>;

type OwnFields = {
  id: number;
  store_id?: number | null;
  company_id?: number | null;
  create_time?: number;
  update_time?: number;
  delete_time?: number | null;
};

/** One type of several parts. TypeScript takes interfaces for no rows, as others may add fields to them. */
type Plain<Fields> = { [Field in keyof Fields]: Fields[Field] };

export interface Write<Kept extends Row = Row> {
  service: Service;
  account: Account;
  /** Missing for a deleted row. */
  row?: Kept;
  /** Missing for a new one. */
  before?: Kept;
}

type Call = Context<RequestContext>;

export function collectionRoutes(service: Service, type: string, collection: Collection): Routes {
  const { records } = service;
  const { path, right, readable, publicId, initial, written, beside, workbook } = collection;
  const shown = (rows: Row[], store?: number) => collection.shown?.(service, rows, store) ?? rows;
  const one = (row: Row | undefined) => row && shown([row])[0];
  const paths = [...new Set([`/api/resources/${type}`, path ?? []].flat())];
  const rowPaths = paths.map(address => `${address}/:id{-?\\d+}`);
  const requireRead = (account: Account) => readable || requireRight(account, right, 'read');
  const write = (c: Call, work: () => Pick<Write, 'row' | 'before'>): Row | undefined =>
    records.together(() => {
      const done = work();
      written?.({ service, account: c.var.account, ...done });
      // What follows may have changed the row once more.
      return done.row && records.get(type, done.row.id);
    });

  const routes = newRoutes();
  if (workbook)
    routes.on(
      'GET',
      paths.map(address => `${address}/export`),
      c => {
        requireRead(c.var.account);
        const { q = '', store_id = '' } = c.req.query();
        const listed = shown(records.list(type, listingOf(c.var.account, type, collection, { store_id })));
        const rows = collection.exported?.(service, listed, c.req.query()) ?? listed;
        const words = q.trim().toLowerCase();
        const found = rows.filter(row => JSON.stringify(row).toLowerCase().includes(words));
        const sheet = { title: collection.worksheet ?? 'Sheet1', columns: workbook, rows: found };
        return workbookOf(`kuvo-pos-${type}.xlsx`, [sheet]);
      },
    );
  return routes
    .on('GET', paths, c => {
      const { account } = c.var;
      requireRead(account);
      const { page, page_size, ...query } = c.req.query();
      const listing = listingOf(account, type, collection, query);
      const { data, ...meta } = page_size
        ? pageOf(service, type, listing, page, page_size)
        : { data: records.list(type, listing) };
      const reply = {
        data: shown(data, requireStore(account, query.store_id)),
        ...meta,
        ...beside?.(service, account),
      };
      return collection.revalidated && c.req.header('X-POS-Catalog-Revalidate') ? revalidated(c, reply) : c.json(reply);
    })
    .on('GET', rowPaths, c => {
      requireRead(c.var.account);
      return c.json({ data: one(ownRow(service, c, type)) });
    })
    .on('POST', paths, async c => {
      const { account } = c.var;
      requireRight(account, right, 'create');
      const fields = storedFields(account, collection, await bodyFields(c));
      requireFields(collection.required, fields);
      const company_id = companyFor(account, c.req.query('company_id') ?? fields.company_id);
      const store_id = requireStore(account, fields.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id')) ?? null;
      const named = publicId ? { public_id: randomUUID() } : {};
      const data = write(c, () => ({
        row: records.create(type, { ...initial, ...fields, ...named, company_id, store_id }),
      }))!;
      noteMade(service, c, type, data.id);
      return c.json({ data: one(data) }, 201);
    })
    .on('PATCH', rowPaths, async c => {
      requireRight(c.var.account, right, 'update');
      const body = await bodyFields(c);
      const before = ownRow(service, c, type);
      requireVersion(before, body.expected_update_time);
      const { company_id: _kept, ...fields } = storedFields(c.var.account, collection, body);
      requireFields(
        collection.required?.filter(name => name in fields),
        fields,
      );
      const changed = write(c, () => {
        const row = records.change(type, before, fields);
        requireIdle(service, type, before, row);
        return { row, before };
      });
      return c.json({ data: one(changed) });
    })
    .on('DELETE', rowPaths, async c => {
      requireRight(c.var.account, right, 'delete');
      const before = ownRow(service, c, type);
      requireVersion(before, c.req.query('expected_update_time') ?? (await bodyFields(c)).expected_update_time);
      write(c, () => {
        requireDeletable(service, type, before);
        records.remove(type, before);
        freeFrom(service, type, before);
        return { before };
      });
      return c.body(null, 204);
    });
}

function requireFields(required: string[] = [], fields: Fields): void {
  const missing = required.find(name => String(fields[name] ?? '').trim() === '');
  if (missing) throw new ServiceError(422, 'MISSING_FIELD', `Fill in "${missing.replaceAll('_', ' ')}".`);
}

/** Rows of the person's own company, and of the outlets that they work in. */
function listingOf(account: Account, type: string, { parent }: Collection, query: Record<string, string>): Listing {
  const own = account.stores.map(({ id }) => id);
  const asked = query.ids?.split(',').map(Number);
  const store = requireStore(account, query.store_id);
  return {
    company: companyFor(account, query.company_id),
    // Outlets are listed whichever of them the person is in.
    ...(type === 'stores'
      ? { ids: own.filter(id => asked?.includes(id) ?? true) }
      : { ids: asked, store: store ?? own }),
    ...(parent && query.parent_id && { where: { [parent]: Number(query.parent_id) } }),
    sort: 'sort_order',
  };
}

function pageOf(
  { records }: Service,
  type: string,
  listing: Listing,
  page = '1',
  size: string,
): ReturnType<Service['records']['page']> {
  if (![page, size].every(number => Number.isInteger(Number(number)) && Number(number) > 0))
    throw new ServiceError(400, 'INVALID_PAGINATION', 'The page and its size must be whole numbers above 0.');
  return records.page(type, listing, Number(page), Number(size));
}

function revalidated(c: Call, reply: object): Response {
  const body = JSON.stringify(reply);
  const etag = `"pos-catalog-${createHash('sha256').update(body).digest('hex')}"`;
  if (c.req.header('If-None-Match') === etag) return c.body(null, 304, { ETag: etag });
  return c.body(body, 200, { 'Content-Type': 'application/json', ETag: etag });
}

function ownRow(service: Service, c: Call, type: string): Row {
  const { account } = c.var;
  const row = service.records.get(type, serviceId(service, c, type, Number(c.req.param('id'))));
  const store = type === 'stores' ? row?.id : row?.store_id;
  const isOwn = row?.company_id === companyFor(account, row?.company_id);
  if (!row || !isOwn || (store && !account.stores.some(({ id }) => id === store))) throw notFound('This record');
  return row;
}

/** What the service sets itself can't be written; lists and records below a `_json` name are kept as text. */
function storedFields(account: Account, { fields: kinds = {} }: Collection, body: Fields): Fields {
  const { id, public_id, create_time, update_time, delete_time, expected_update_time, menu_access, ...fields } = body;
  if ('store_id' in fields) fields.store_id = requireStore(account, fields.store_id) ?? null;
  if (menu_access) fields.menu_access_json = menu_access;
  for (const [name, value] of Object.entries(fields)) {
    // Forms send their own helpers along.
    if (name.startsWith('_')) delete fields[name];
    if (name.endsWith('_json') && value && typeof value === 'object') fields[name] = JSON.stringify(value);
    if (kinds[name] === 'flag') fields[name] = [true, 1, '1', 'true', 'on'].includes(value as string);
    if (kinds[name] === 'number') fields[name] = numberOf(name, value);
  }
  return fields;
}

function numberOf(name: string, value: unknown): number | null {
  if (value === null || value === '') return null;
  if (!Number.isFinite(Number(value)))
    throw new ServiceError(422, 'INVALID_NUMBER', `"${name.replaceAll('_', ' ')}" must be a number.`);
  return Number(value);
}
