/*
 * Writes one log entry for each request whose path isn't exempt, after the rest of the service has
 * answered. The asker's details are gathered first and also placed in service.inFlight while the
 * request runs. Once the response is there, its status, error message and place in the source are
 * added and the entry is stored. Ids come from one counter that the middleware shares among
 * requests.
 */
import type { Context, MiddlewareHandler } from 'hono';
import type { Row } from './demo/demo-business';
import { operatorIn } from './families/consoles/operator-session';
import type { RequestContext, Service } from './service';
import { sessionToken } from './session-cookie';

/** One answered request. Bodies, cookies and secrets never get in. */
export interface LoggedRequest extends Row {
  request_id: string;
  start_time: number;
  duration_ms: number;
  status_code: number;
  method: string;
  path: string;
  query: Record<string, string> | null;
  ip_address: string;
  user_agent: string | null;
  referer: string | null;
  user_id: number | null;
  user_name: string | null;
  company_id: number | null;
  store_id: number | null;
  error_code?: string;
  error_message?: string;
  error_stack?: string;
  error_function?: string;
  error_file?: string;
  error_line?: number;
  error_column?: number;
}

export const REQUEST_LOG = 'request-log';
/**
 * Matches anywhere in a parameter's name, in any case: store_code is left out of the log because
 * it contains code.
 */
const SECRET = /token|secret|password|otp|pin|code|key/i;
/** What the console itself asks for every few seconds would hide the rest; files are no requests to the service. */
const UNLOGGED =
  /^\/(sandbox|parts)\/|^\/api\/zorim\/(health|live|migrations\/(runs(\/[\w-]+)?|transfers\/\w+\/[\w-]+))$|\.(?!html$)\w+$/;

/** Notes each request with its outcome, whoever answered it. */
export function requestLog(service: Service): MiddlewareHandler<RequestContext> {
  // Numbering goes on after the highest stored id; an empty log starts at 1.
  let last = service.records.first(REQUEST_LOG, { sort: '-id' })?.id ?? 0;
  return async (c, next) => {
    if (UNLOGGED.test(c.req.path)) return next();
    const start_time = service.now();
    // The duration uses the monotonic performance clock, so a change of the system time can't
    // distort it.
    const started = performance.now();
    // Read before next(), so that a handler that ends the session doesn't change who is noted.
    const asked = askedBy(service, c);
    const { method, path, ip_address, user_name } = asked;
    const request = { start_time, method, path, ip_address, user_name };
    service.inFlight.add(request);
    try {
      await next();
    } finally {
      service.inFlight.delete(request);
    }
    // Rounds to hundredths of a millisecond: 12.3456 becomes 12.35.
    const duration_ms = Math.round((performance.now() - started) * 100) / 100;
    const entry = { ...asked, ...(await failureOf(c)), start_time, duration_ms };
    service.records.addMissing(REQUEST_LOG, [{ id: ++last, request_id: crypto.randomUUID(), ...entry }]);
  };
}

function askedBy(service: Service, c: Context<RequestContext>) {
  const account = service.accounts.accountOf(sessionToken(c));
  // An operator's session goes before an account's when a request has both.
  const user = operatorIn(service, c) ?? account?.user;
  const query = Object.entries(c.req.query()).filter(([name]) => !SECRET.test(name));
  return {
    method: c.req.method,
    path: c.req.path,
    query: query.length ? Object.fromEntries(query) : null,
    ip_address: c.env?.incoming?.socket.remoteAddress ?? '',
    user_agent: c.req.header('User-Agent') ?? null,
    referer: c.req.header('Referer')?.split(/[?#]/)[0] ?? null,
    user_id: user?.id ?? null,
    user_name: user?.name ?? null,
    company_id: user?.company_id ?? null,
    store_id: Number(c.req.query('store_id')) || (account?.signIn.selected_store_id ?? null),
  };
}

async function failureOf(c: Context): Promise<Partial<LoggedRequest>> {
  // Nothing reached whoever asked.
  if (c.env?.incoming?.socket.destroyed) return { status_code: 499, error_code: 'CONNECTION_CUT' };
  const status_code = c.res.status;
  if (status_code < 400) return { status_code };
  // The body of a response can be read only once, so a clone is parsed and the original remains
  // for the client. A reply that isn't JSON gives null, and the entry has no code or message.
  const reply = await c.res
    .clone()
    .json()
    .catch(() => null);
  const { code, message } = reply?.error ?? {};
  return { status_code, error_code: code, error_message: message, ...placeOf(c.error) };
}

function placeOf(error: Error | undefined): Partial<LoggedRequest> {
  if (!error?.stack) return {};
  const frame = /at (?:async )?(?:(\S+) \()?(?:file:\/\/)?([^\s()]+):(\d+):(\d+)\)?/.exec(error.stack);
  if (!frame) return { error_stack: error.stack };
  const [, error_function = 'anonymous', file = '', line, column] = frame;
  return {
    error_stack: error.stack.replaceAll(`${process.cwd()}/`, ''),
    error_function,
    error_file: file.replace(`${process.cwd()}/`, ''),
    error_line: Number(line),
    error_column: Number(column),
  };
}
