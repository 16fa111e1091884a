import { type Context, Hono } from 'hono';
import { LanPrinters } from '../printers/lan-printers';
import { bundleDevice, type DeviceFile } from './bundle-device';
import { LocalNetwork } from './local-network';
import { cutWithoutNetwork, nameDevice, networkSwitch } from './network';
import { bringPapers, takeConditions } from './printers';

/**
 * The tablet's own pages, scripts and switches: "/" and all below "/device/".
 * Mount it before the service's routes: without a network it cuts their requests off.
 */
export function deviceRoutes(printers = new LanPrinters(), lan = new LocalNetwork()): Hono {
  let files: Map<string, DeviceFile> | undefined;
  // Many who start the sandbox never open the tablet.
  const file = (name: string) => {
    files ??= bundleDevice();
    return files.get(name);
  };
  const routes = new Hono();
  routes.use(cutWithoutNetwork);
  routes.post('/device/network', networkSwitch);
  routes.post('/device/printers', takeConditions(printers));
  routes.post('/device/neighbours', lan.meet);
  routes.post('/device/letters', lan.ask);
  routes.get('/device/letters', lan.fetchLetter);
  routes.post('/device/answers', lan.answer);
  routes.get('/device/papers', bringPapers(printers));
  routes.get('/', context => send(context, file('tablet.html')));
  routes.get('/device/:name', context => send(context, file(context.req.param('name'))));
  return routes;
}

function send(context: Context, file: DeviceFile | undefined): Response | Promise<Response> {
  if (!file) return context.notFound();
  nameDevice(context);
  return context.body(file.body, 200, { 'Content-Type': file.type, 'Cache-Control': 'no-cache' });
}

/** Lets the app's message channel into a page, ahead of every script that the page has itself. */
export function withDeviceChannel(page: string): string {
  return page.replace(/<head[^>]*>/i, head => `${head}<script src="/device/channel.js"></script>`);
}
