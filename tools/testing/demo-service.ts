import { after, before } from 'node:test';
import { errorReply, serviceRoutes } from '../../sandbox/service/create-service';
import { demoBusiness } from '../../sandbox/service/demo/demo-business';
import { openService } from '../../sandbox/service/open-service';
import { newRoutes, type Routes, type Service } from '../../sandbox/service/service';

/** The demo business at a service of its own for these tests, and what its owner is answered there. */
export function useDemoService() {
  const demo = { ask } as { service: Service; ask: typeof ask };
  let routes: Routes;
  let close: () => void;
  let Cookie = '';

  before(async () => {
    const business = demoBusiness();
    const opened = await openService(':memory:', business);
    close = opened.close;
    demo.service = opened.service;
    routes = newRoutes().route('/', serviceRoutes(opened.service));
    routes.onError(errorReply);
    const { accounts } = opened.service;
    Cookie = `kuvo_session=${accounts.signIn(accounts.find(business.users[0]!.email)!, null)}`;
  });
  after(() => close());

  async function ask(request: string, body?: object) {
    const [method, path] = request.split(' ') as [string, string];

    const reply = await routes.request(path, {
      method,
      headers: { Cookie },
      ...(body && { body: JSON.stringify(body) }),
    });
    const text = await reply.text();
    return { status: reply.status, ...(text && JSON.parse(text)) };
  }
  return demo;
}
