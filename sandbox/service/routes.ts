import type { HttpBindings } from '@hono/node-server';
import { type Context, Hono, type MiddlewareHandler, type Next } from 'hono';
import type { ReplyTo, RequestAt, SentTo, ServiceRequest } from '../../src/shared/requests/service';
import type { Account } from './accounts';
import type { Fields } from './store/records';

export interface RequestContext {
  /** `isCommand`: a register's own database asks, and gets the whole record. */
  Bindings: HttpBindings & { isCommand?: true };
  Variables: {
    /** Missing for somebody who isn't signed in; never so behind the sign-in check. */
    account: Account;
  };
}

/**
 * Routes that keep to the pages' contract (src/shared/requests/service): the path says which request an answer belongs
 * to, and a reply that lacks something doesn't compile. What a handler returns is sent as JSON:
 *
 *     newRoutes().get('/api/register-shifts/:id', c => ({ data: records.get<ShiftRow>(SHIFTS, Number(c.req.param('id'))) }))
 */
export interface Routes extends ByMethod {
  on: (methods: string | string[], paths: string | string[], answer: Answering<unknown, string>) => Routes;
  all: (paths: string | string[], answer: Answering<unknown, string>) => Routes;
  use: ((path: string, step: MiddlewareHandler) => Routes) & ((step: MiddlewareHandler) => Routes);
  route: (path: string, routes: Routes) => Routes;
  onError: (answer: (failure: Error, c: Context<RequestContext>) => Response | Promise<Response>) => Routes;
  request: Hono<RequestContext>['request'];
  fetch: Hono<RequestContext>['fetch'];
}

type ByMethod = {
  [Method in (typeof METHODS)[number]]: <Path extends string>(
    path: Path,
    answer: Answering<RequestAt<Uppercase<Method>, Path>, Path>,
  ) => Routes;
};

/** Answers, or lets the next route do it. */
type Answering<Request, Path extends string> = (
  c: Call<Request, Path>,
  next: Next,
) => Answer<Request> | Promise<Answer<Request>>;

type Answer<Request> = Request extends ServiceRequest ? ReplyTo<Request> | OtherResponse | LeftToNext : unknown;
type LeftToNext = Awaited<ReturnType<Next>>;

/** Pictures, workbooks, and nothing at all; JSON is what the contract says. */
type OtherResponse = Response & { _format?: 'body' };

/** A request under way, which remembers for the compiler what the contract calls it. */
export type Call<Request, Path extends string = string> = Context<RequestContext, Path> & { asked?: Request };

/** What a page may have sent. It comes from outside, so only the names are sure. */
export type Received<Request> = Request extends ServiceRequest
  ? { [Field in NameIn<SentTo<Request>>]?: unknown }
  : Fields;

/** Where what is sent differs from case to case, all names count. */
type NameIn<Sent> = Sent extends unknown ? keyof Sent : never;

const METHODS = ['get', 'post', 'put', 'patch', 'delete'] as const;

export function newRoutes(): Routes {
  const routes = new Hono<RequestContext>();
  for (const method of [...METHODS, 'on', 'all'] as const) {
    const add = routes[method].bind(routes) as (...route: unknown[]) => unknown;
    const added = (...route: unknown[]) => {
      const answer = route.pop() as MiddlewareHandler<RequestContext>;
      return add(...route, async (c: Context<RequestContext>, next: Next) => {
        const reply: unknown = await answer(c, next);
        // Whoever leaves it to the next route returns the call itself.
        return !reply || reply === c || reply instanceof Response ? reply : c.json(reply);
      });
    };
    Object.assign(routes, { [method]: added });
  }
  return routes as unknown as Routes;
}
