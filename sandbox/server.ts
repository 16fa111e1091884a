import type { AddressInfo } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import { deviceRoutes } from './device';
import { isTablet, packagePages } from './pages';
import type { DemoAccount, Sandbox, SandboxOptions } from './sandbox';
import { errorReply, serviceRoutes } from './service/create-service';
import { demoBusiness } from './service/demo-pending';
import { Faults, faulty } from './service/faults';
import { openService } from './service/open-service';
import { sandboxControls } from './service/sandbox-controls';
import { newRoutes } from './service/service';

/** Serves the built package with the stand-ins of the service and of the tablet around it. */
export async function startSandbox({ port, dataFile, fresh, items }: SandboxOptions): Promise<Sandbox> {
  const business = demoBusiness({ ...(items ? { items } : {}) });
  const { service, close } = await openService(dataFile, business, fresh);
  const faults = new Faults();

  const device = deviceRoutes();
  const app = newRoutes();
  app.onError(errorReply);
  app.route('/', sandboxControls(service, faults));
  app.use(faulty(faults));
  app.use(async (c, next) => {
    // The register in the device's frame goes to "/" for its own main page.
    const framedMainPage = c.req.path === '/' && c.req.header('Sec-Fetch-Dest') === 'iframe';
    const reply = isTablet(c) && !framedMainPage ? await device.fetch(c.req.raw, c.env) : undefined;
    return reply && reply.status !== 404 ? reply : next();
  });
  app.route('/', serviceRoutes(service));
  app.route('/', packagePages(service));

  const server = createAdaptorServer({ fetch: app.fetch });
  // Browsers send a POST again by themselves when a connection that served before closes without a reply.
  if ('maxRequestsPerSocket' in server) server.maxRequestsPerSocket = 1;
  try {
    await new Promise<void>((done, fail) => {
      server.once('error', fail);
      server.listen(port, '127.0.0.1', done);
    });
  } catch (error) {
    close();
    throw cannotListen(port, error as NodeJS.ErrnoException);
  }
  const { port: taken } = server.address() as AddressInfo;
  return {
    port: taken,
    browserUrl: `http://localhost:${taken}/app`,
    tabletUrl: `http://127.0.0.1:${taken}/`,
    accounts: business.users.flatMap(({ demo_title: title, email, password }): DemoAccount[] =>
      title ? [{ title, email, password }] : [],
    ),
    addFault: fault => faults.add(fault),
    clearFaults: () => faults.clear(),
    close: async () => {
      const closed = new Promise(done => server.close(done));
      if ('closeAllConnections' in server) server.closeAllConnections();
      await closed;
      close();
    },
  };
}

function cannotListen(port: number, error: NodeJS.ErrnoException): Error {
  if (error.code === 'EADDRINUSE')
    return new Error(`Port ${port} is in use. End the program that uses it, or choose another port.`);
  return new Error(`The sandbox can't use port ${port} (${error.message}). Choose another port.`);
}
