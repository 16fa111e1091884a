import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { setTimeout } from 'node:timers/promises';
import { createAdaptorServer } from '@hono/node-server';
import type { Store } from '../src/shared/records';
import { consolePage } from './console';
import { deviceRoutes } from './device';
import { LocalNetwork } from './device/local-network';
import { packedReplies } from './packed-replies';
import { isTablet, packagePages, TABLET_HOSTS } from './pages';
import { partsPage } from './parts';
import type { DemoAccount, Sandbox, SandboxOptions } from './sandbox';
import { errorReply, serviceRoutes } from './service/create-service';
import { demoBusiness, type Row } from './service/demo/demo-business';
import { markMerchantTexts } from './service/demo/merchant-mark';
import { Faults, faulty } from './service/faults';
import { furnishOutlet } from './service/new-outlet';
import { openService } from './service/open-service';
import { requestLog } from './service/request-log';
import { sandboxControls } from './service/sandbox-controls';
import { newRoutes, type Routes, type Service } from './service/service';
import { Unanswered } from './service/unanswered';
import { publicSite } from './site';

/** Serves the built package with the stand-ins of the service and of the tablet around it. */
export async function startSandbox(options: SandboxOptions): Promise<Sandbox> {
  const { port, dataFile, fresh, items, days = 21, quiet, merchantMark, otherMainPage, onMail } = options;
  const faults = new Faults();
  const unanswered = new Unanswered();
  let routes: Routes | undefined;
  const answering = new Set<unknown>();
  const server = createAdaptorServer({
    fetch: async (request, env) => {
      const reply = routes?.fetch(request, env) ?? new Response(null, { status: 503 });
      answering.add(reply);
      try {
        return await reply;
      } finally {
        answering.delete(reply);
      }
    },
  }) as Server;
  // Browsers send a POST again by themselves when a connection that served before closes without a reply.
  server.maxRequestsPerSocket = 1;
  // The port comes first: a sandbox that already runs there must not lose its data file to a fresh one.
  const taken = await listen(server, port);
  const demo = demoBusiness({ days, ...(items && { items }), ...(quiet && { hasHappyHour: false }) });
  if (quiet) {
    demo.tables['qr-requests'] = [];
    for (const member of demo.resources['members']!) member['date_of_birth'] = null;
  }
  const business = merchantMark ? markMerchantTexts(demo, merchantMark) : demo;
  const { service, close: closeService } = await openService(dataFile, business, fresh, onMail).catch(error => {
    server.close();
    throw error;
  });
  // The small companies of the demo come without any settings.
  for (const outlet of service.records.list<Store & Row>('stores')) furnishOutlet(service, outlet);
  routes = sandboxRoutes(service, faults, unanswered, otherMainPage);
  return {
    port: taken,
    browserUrl: `http://localhost:${taken}`,
    tabletUrl: `http://${TABLET_HOSTS[0]}:${taken}`,
    secondTabletUrl: `http://${TABLET_HOSTS[1]}:${taken}`,
    accounts: business.users.flatMap(({ demo_title: title, email, password, pos_pin: pin }): DemoAccount[] =>
      title ? [{ title, email, password, pin }] : [],
    ),
    addFault: fault => faults.add(fault),
    clearFaults: () => faults.clear(),
    unanswered: () => unanswered.list(),
    changedTotals: () => service.changedTotals,
    close: async () => {
      const closed = new Promise(done => server.close(done));
      server.closeAllConnections();
      await closed;
      // What is still being answered writes into the data; one that a fault holds back is not waited for.
      await Promise.race([Promise.allSettled(answering), setTimeout(1000, undefined, { ref: false })]);
      closeService();
    },
  };
}

/** In the order in which a request meets them. */
function sandboxRoutes(service: Service, faults: Faults, unanswered: Unanswered, otherMainPage?: string): Routes {
  const lan = new LocalNetwork();
  const device = deviceRoutes(service.printers, lan);
  const routes = newRoutes();
  routes.onError(errorReply);
  routes.route('/', sandboxControls(service, faults, unanswered));
  // The tablet's cable comes before all that can go wrong at the service.
  routes.use(async (c, next) => {
    // The register in the device's frame goes to "/" for its own main page.
    const framedMainPage = c.req.path === '/' && c.req.header('Sec-Fetch-Dest') === 'iframe';
    const reply = isTablet(c) && !framedMainPage ? await device.fetch(c.req.raw, c.env) : undefined;
    if (reply && reply.status !== 404) return reply;
    lan.speakForAsker(c);
    return next();
  });
  // A stream would keep its connection, on which the server then refuses the next request.
  routes.use(async (c, next) => {
    await next();
    if (c.res.headers.has('Connection')) c.header('Connection', 'close');
  });
  routes.use(requestLog(service));
  routes.use(faulty(faults));
  routes.use(packedReplies);
  routes.route('/', serviceRoutes(service, unanswered));
  routes.route('/', consolePage());
  routes.route('/', partsPage());
  routes.route('/', publicSite(service));
  routes.route('/', packagePages(otherMainPage));
  return routes;
}

async function listen(server: Server, port: number): Promise<number> {
  try {
    await new Promise<void>((done, fail) => {
      server.once('error', fail);
      server.listen(port, '127.0.0.1', done);
    });
  } catch (error) {
    throw cannotListen(port, error as NodeJS.ErrnoException);
  }
  return (server.address() as AddressInfo).port;
}

function cannotListen(port: number, error: NodeJS.ErrnoException): Error {
  if (error.code === 'EADDRINUSE')
    return new Error(`Port ${port} is in use. End the program that uses it, or choose another port.`);
  return new Error(`The sandbox can't use port ${port} (${error.message}). Choose another port.`);
}
