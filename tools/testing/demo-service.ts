import { after, before } from 'node:test';
import { errorReply, serviceRoutes } from '../../sandbox/service/create-service';
import { type DemoBusiness, demoBusiness } from '../../sandbox/service/demo/demo-business';
import { openService } from '../../sandbox/service/open-service';
import { newRoutes, type Routes, type Service } from '../../sandbox/service/service';

/** A service of its own for these tests, and what the owner of its business is answered there. */
export interface TestService {
  service: Service;
  ask(request: string, body?: object): Promise<Answer>;
  /** As a page of the owner sends it. */
  fetch(url: string, options?: RequestInit): Promise<Response>;
}

// biome-ignore lint/suspicious/noExplicitAny: what each request answers is what the tests are about
type Answer = { status: number } & Record<string, any>;

export function useDemoService(): TestService {
  const business = demoBusiness();
  return useService(business, business.users[0]!.email);
}

const NOTHING: DemoBusiness = { companies: [], stores: [], users: [], roles: [], resources: {}, tables: {} };

/** A business that has just signed up and opened its first outlet, whose id is 1. */
export function useNewBusiness(): TestService {
  const person = { name: 'Ani Lestari', email: 'ani@warung.example', phone: '+62 812 5550 1234' };
  const company = { company_name: 'PT Warung Ani', brand_name: 'Warung Ani' };
  const business = useService(NOTHING, person.email, ask =>
    ask('POST /auth/signup', { ...person, ...company, password: 'rahasia-2026' }),
  );
  before(() => business.ask('POST /api/resources/stores', { name: 'Kemang', timezone: 'Asia/Jakarta', active: 'on' }));
  return business;
}

function useService(
  business: DemoBusiness,
  owner: string,
  begin?: (ask: TestService['ask']) => Promise<unknown>,
): TestService {
  const own = { ask, fetch } as TestService;
  let routes: Routes;
  let close: () => void;
  let Cookie = '';

  before(async () => {
    const opened = await openService(':memory:', business);
    close = opened.close;
    own.service = opened.service;
    routes = newRoutes().route('/', serviceRoutes(opened.service));
    routes.onError(errorReply);
    await begin?.(ask);
    const { accounts } = opened.service;
    Cookie = `kuvo_session=${accounts.signIn(accounts.find(owner)!, null)}`;
  });
  after(() => close());

  async function fetch(url: string, { headers, ...options }: RequestInit = {}) {
    return routes.request(url, { ...options, headers: { ...(headers as object), Cookie } });
  }

  async function ask(request: string, body?: object) {
    const [method, path] = request.split(' ') as [string, string];
    const reply = await fetch(path, { method, ...(body && { body: JSON.stringify(body) }) });
    const text = await reply.text();
    return { status: reply.status, ...(text && JSON.parse(text)) };
  }
  return own;
}
