import type { Context, MiddlewareHandler } from 'hono';
import { bodyFields } from '../request-body';
import type { RequestContext } from '../service';
import { notFound, ServiceError } from '../service-error';
import records from './records.tsv';
import promised from './requests.tsv';

/*
 * The service is made elsewhere, and promises its pages the requests of requests.tsv: with these names in the query and in
 * what is sent. `lines[id quantity]` also says what a row of `lines` has. Its last column says what pages rely on in the
 * reply, and nothing else comes back: "-" where its success is enough, and nothing where it is a file or a stream. `@order`
 * stands for the fields that records.tsv gives an order, and can have others beside it. `*` stands for whatever else a
 * record has, where pages send that back as it came.
 */

/** Names that exist, each with those inside it; none where nobody has listed them. */
interface Names {
  [name: string]: Names | null;
}

interface PromisedRequest {
  /** Of its address; none where that names a record. */
  parts: (string | undefined)[];
  query: Names;
  body: Names;
  reply: Names;
}

/** What each record has, as text. */
const RECORDS = new Map(
  records
    .trim()
    .split('\n')
    .slice(1)
    .map(row => row.split('\t') as [string, string]),
);

const openParts = ({ parts }: PromisedRequest) => parts.filter(part => part === undefined).length;

/** Those that name the most of their address come first. */
const REQUESTS = promised
  .trim()
  .split('\n')
  .slice(1)
  .map((row): PromisedRequest => {
    const [request = '', query = '', body = '', reply = ''] = row.split('\t');
    const parts = request.split('/').map(part => (part.startsWith('{') ? undefined : part));
    return { parts, query: namesIn(query), body: namesIn(body), reply: namesIn(reply) };
  })
  .sort((one, other) => openParts(one) - openParts(other));

/** Those of a text such as "store_id lines[@line quantity]". */
function namesIn(text: string): Names {
  const fields = spelledOut(text)
    .replace(/[^\s[\]]+/g, '"$&":null')
    .replaceAll('null[', '{')
    .replaceAll(']', '}');
  return JSON.parse(`{${fields.replaceAll(' ', ',')}}`);
}

function spelledOut(text: string): string {
  return text.replace(/@(\w+)/g, (_, record: string) => {
    const fields = RECORDS.get(record);
    if (!fields) throw new Error(`records.tsv has no "${record}".`);
    return spelledOut(fields);
  });
}

/** Refuses what nobody has promised to understand, so that no page comes to rely on it. */
export function onlyPromised(): MiddlewareHandler<RequestContext> {
  return async (c, next) => {
    const request = requestOf(c);
    if (!request) throw notFound('This request');
    const isSavedWork = !!c.req.header('X-Nalvo-Offline-Device-Id');
    // A register with its own database says in all that it saves which outlet it is for, and beside the token of an approval
    // what its admin approved there.
    const approved = Object.hasOwn(request.body, 'admin_approval_token') && { local_admin_approval: null };
    const body = isSavedWork ? { store_id: null, ...approved, ...request.body } : request.body;
    const surplus = [...beyond(c.req.query(), request.query), ...beyond(await sentIn(c), body)];
    if (surplus.length)
      throw new ServiceError(422, 'UNKNOWN_FIELD', `${c.req.method} ${c.req.path} has no "${surplus.join('", "')}".`);
    if (c.env?.isCommand) return next();
    // Most replies lose what isn't promised before they are written: reading them again would take longest of all.
    const { json } = c;
    let written: Response | undefined;
    c.json = ((told: unknown, ...settings: []) => {
      written = json(within(told, request.reply), ...settings);
      return written;
    }) as typeof json;
    await next();
    const isFields = c.res.headers.get('Content-Type')?.startsWith('application/json');
    if (isFields && c.res.ok && !written) c.res = Response.json(within(await c.res.json(), request.reply), c.res);
  };
}

function requestOf({ req }: Context): PromisedRequest | undefined {
  const asked = `${req.method} ${req.path}`.split('/');
  const isIt = (part: string | undefined, place: number) => part === undefined || part === asked[place];
  return REQUESTS.find(({ parts }) => parts.length === asked.length && parts.every(isIt));
}

async function sentIn(c: Context): Promise<object> {
  const isFile = c.req.header('Content-Type') === 'application/octet-stream';
  // What can't be read, the request itself refuses.
  return c.req.method === 'GET' || isFile ? {} : bodyFields(c).catch(() => ({}));
}

const has = (names: Names, name: string) => Object.hasOwn(names, name) || '*' in names;

/** Leaves out what isn't promised. */
function within(told: unknown, names: Names | null | undefined): unknown {
  if (!names || !told || typeof told !== 'object') return told;
  if (Array.isArray(told)) return told.map(row => within(row, names));
  const known: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(told)) if (has(names, name)) known[name] = within(value, names[name]);
  return known;
}

/** The names in what was sent that don't exist. */
function beyond(sent: unknown, names: Names | null | undefined): string[] {
  if (!names || !sent || typeof sent !== 'object') return [];
  if (Array.isArray(sent)) return [...new Set(sent.flatMap(row => beyond(row, names)))];
  return Object.entries(sent).flatMap(([name, value]) =>
    has(names, name) ? beyond(value, names[name]).map(inner => `${name}.${inner}`) : name,
  );
}
