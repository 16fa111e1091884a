/*
 * Lets other systems read a company's data with a key, and describes those addresses as an OpenAPI
 * document. Both the routes and the description are built from the same table, so an entry added
 * there is served and documented at once. A request passes the check of its key and scope first,
 * which also yields the company; then it gets either that company's record or a page of rows, each
 * cut down to the listed fields. The description itself needs no key.
 */
import type { Context } from 'hono';
import type { ReplyTo } from '../../../../src/shared/requests/service';
import type { Row } from '../../demo/demo-business';
import { requireKey } from '../../integration-keys';
import { tokenDigest } from '../../secrets';
import { type Family, newRoutes, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import type { Fields } from '../../store/records';

interface Read {
  tag: string;
  summary: string;
  /**
   * The scope that a key must carry; it is checked on each request and named in the description.
   */
  scope: string;
  /** The rows that it pages through; the company's own record has none. */
  type?: string;
  /** What other systems see of a row, besides its public id and its last change. */
  fields: readonly string[];
}

/** What other systems can read of a company, by its address below /open-api/v1. */
const READS: Record<string, Read> = {
  '/company': {
    tag: 'Company',
    summary: 'The company that the key belongs to',
    scope: 'company:read',
    fields: ['brand_name', 'legal_name', 'business_type', 'website_url', 'phone', 'email'],
  },
  '/stores': {
    tag: 'Stores',
    summary: 'Its stores',
    scope: 'stores:read',
    type: 'stores',
    fields: ['name', 'address', 'city', 'province', 'phone', 'timezone', 'currency', 'daily_closing_time'],
  },
  '/catalog/categories': {
    tag: 'Catalog',
    summary: 'Categories of the menu',
    scope: 'catalog:read',
    type: 'categories',
    fields: ['name', 'name_en', 'name_zh', 'sort_order', 'active'],
  },
  '/catalog/items': {
    tag: 'Catalog',
    summary: 'Items with their prices',
    scope: 'catalog:read',
    type: 'items',
    fields: ['name', 'name_en', 'name_zh', 'description', 'sku', 'barcode', 'sell_price', 'is_for_sale'],
  },
  '/inventory/ingredients': {
    tag: 'Inventory',
    summary: 'Ingredients with their cost and stock',
    scope: 'inventory:read',
    type: 'ingredients',
    fields: ['name', 'sku', 'cost_per_unit', 'stock_quantity', 'low_stock_threshold'],
  },
  '/sales-orders': {
    tag: 'Sales orders',
    summary: 'Orders with their totals and payment',
    scope: 'orders:read',
    type: 'orders',
    fields: ['order_number', 'status', 'channel', 'business_date', 'create_time', 'grand_total', 'paid_total'],
  },
};

const BASE = '/open-api/v1';
/**
 * The text of the limit parameter in the description repeats this number, so change both together.
 */
const MOST = 100;

/** The open API, and its description for other systems. */
export const openApi: Family = service => {
  const routes = newRoutes().get('/open-api/openapi.json', c => description(new URL(c.req.url).origin));
  for (const [path, read] of Object.entries(READS)) {
    routes.get(BASE + path, c => {
      // The company comes from the key and never from the request, so a caller can't choose
      // another one.
      const company = requireKey(service, c, read.scope).company_id;
      if (read.type) return pageOf(service, c, read, company);
      return { data: shown(read, service.records.get('companies', company)!) };
    });
  }
  return routes;
};

/**
 * Pages by offset: the cursor is the number of rows already passed, written as base64url. Rows
 * added or removed between two requests can therefore shift what the next page begins with.
 */
function pageOf({ records }: Service, c: Context, read: Read, company: number) {
  const { limit, cursor, updated_since } = c.req.query();
  // Out-of-range sizes are pulled in rather than refused: 0 becomes 1, 500 becomes 100, and none
  // at all becomes 50.
  const size = Math.min(Math.max(wholeNumber('limit', limit, 50), 1), MOST);
  // A cursor that doesn't decode to digits is answered with 400, like any other bad number.
  const offset = cursor ? wholeNumber('cursor', Buffer.from(cursor, 'base64url').toString(), 0) : 0;
  const where = updated_since ? { update_time: { from: wholeNumber('updated_since', updated_since, 0) } } : {};
  // One row more than the page holds tells whether another page follows, without counting. With
  // limit=2 and three rows left, three are read, two are shown, and the cursor of a first page
  // stands for 2.
  const rows = records.list(read.type!, { company, where, limit: size + 1, offset });
  const data = rows.slice(0, size);
  const next = offset + data.length;
  const next_cursor = rows.length > data.length ? Buffer.from(String(next)).toString('base64url') : null;
  return { data: data.map(row => shown(read, row)), next_cursor };
}

/**
 * Gives the usual value only when the parameter is absent; text that is there but isn't a plain
 * whole number is refused, including signs, decimals and an empty limit.
 */
function wholeNumber(name: string, text: string | undefined, usual: number): number {
  if (text === undefined) return usual;
  // Fifteen digits stay below Number.MAX_SAFE_INTEGER, so no digit is lost in the conversion.
  if (/^\d{1,15}$/.test(text)) return Number(text);
  throw new ServiceError(400, 'INVALID_PARAMETER', `"${name}" is not valid.`);
}

/** The ids of the service's own tables stay inside. */
function shown({ type = 'company', fields }: Read, row: Row): Fields {
  // Without a public id, a digest of type and row id serves: it is the same on each read, and the
  // type keeps category 3 apart from item 3.
  const id = row.public_id ?? tokenDigest(`${type} ${row.id}`).slice(0, 20);
  // A field without a value is sent as null, so a listed name is never missing from the reply.
  return { id, ...Object.fromEntries(fields.map(name => [name, row[name] ?? null])), update_time: row.update_time };
}

function description(origin: string): ReplyTo<'GET /open-api/openapi.json'> & Fields {
  const parameters = [
    parameter('limit', 'How many rows, at most 100', { type: 'integer', default: 50 }),
    parameter('cursor', 'The next_cursor of the page before', { type: 'string' }),
    parameter('updated_since', 'Only what has changed since, in epoch milliseconds', { type: 'integer' }),
  ];
  // Without a type there is one record instead of a list: no paging parameters and no next_cursor,
  // since spreading undefined adds nothing.
  const operation = ({ tag, summary, scope, type, fields }: Read) => {
    // The properties have empty schemas: the names are promised, their types are left open.
    const properties = Object.fromEntries(['id', ...fields, 'update_time'].map(name => [name, {}]));
    const row = { type: 'object', properties };
    const data = type ? { type: 'array', items: row } : row;
    const body = { type: 'object', properties: { data, ...(type && { next_cursor: { type: ['string', 'null'] } }) } };
    return {
      tags: [tag],
      summary,
      'x-required-scope': scope,
      ...(type && { parameters }),
      responses: {
        200: { description: summary, content: { 'application/json': { schema: body } } },
        401: { description: 'The key is missing or not valid' },
        403: { description: `The key does not have the scope ${scope}` },
      },
    };
  };
  return {
    openapi: '3.1.0',
    info: {
      title: 'Kuvo POS Open API',
      version: '1',
      description: 'Times are epoch milliseconds, amounts are whole rupiah.',
    },
    servers: [{ url: origin + BASE }],
    security: [{ key: [] }],
    components: { securitySchemes: { key: { type: 'http', scheme: 'bearer' } } },
    paths: Object.fromEntries(Object.entries(READS).map(([path, read]) => [path, { get: operation(read) }])),
  };
}

function parameter(name: string, about: string, schema: object): object {
  return { name, in: 'query', description: about, schema };
}
