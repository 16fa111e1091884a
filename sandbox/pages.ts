import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import type { Context, MiddlewareHandler } from 'hono';
import { getCookie } from 'hono/cookie';
import { ARCHIVE, PACKAGE_ROOT, UI_FOLDER } from '../tools/build/build-package';
import { nameServiceOrigin } from '../tools/build/pages';
import { withDeviceChannel } from './device';
import { newRoutes, type RequestContext, type Routes } from './service/service';
import { ServiceError } from './service/service-error';

/** The main page has two forms, one for browsers and one for the device. */
const MAIN_PAGE = 'app.html';
const MAIN_PAGE_ON_DEVICE = 'index.html';

/** The version by which another main page names its script. */
export const OTHER_SCRIPT = 'other';

/** Pages with an address of their own; all others answer under their file's name. */
const PAGE_ADDRESSES: Record<string, string> = {
  '/login': MAIN_PAGE,
  '/app': MAIN_PAGE,
  '/customer-display/:outlet': 'customer-display.html',
  '/public-library/:outlet': 'public-library.html',
  '/public-library/:outlet/': 'public-library.html',
  '/menu/:outlet': 'customer-menu.html',
  '/menu/:outlet/': 'customer-menu.html',
  '/landing-page/:company': 'company-landing.html',
  '/landing-page/:company/': 'company-landing.html',
  '/privacy': 'legal.html',
  '/terms': 'legal.html',
  '/open-api/docs': 'open-api-docs.html',
};

/** Other sites could lay a page below their own and have people press its buttons. No <meta> can hold this rule. */
const FRAMED_BY = "frame-ancestors 'self'";

/** Each simulated tablet has a host name of its own, and with it its own sign-in and storage. */
export const TABLET_HOSTS = ['127.0.0.1', 'tablet-2.localhost'] as const;

export function isTablet(c: Context): boolean {
  return (TABLET_HOSTS as readonly string[]).includes(new URL(c.req.url).hostname);
}

/** The built package, as the service gives it to browsers and as the app has it on the device. */
export function packagePages(otherMainPage?: string): Routes {
  const routes = newRoutes();
  const page = (c: Context<RequestContext>, name: string) => shownPage(c, name, otherMainPage);
  for (const [address, name] of Object.entries(PAGE_ADDRESSES)) routes.get(address, c => page(c, name));
  routes.get('/', c => page(c, MAIN_PAGE_ON_DEVICE));
  routes.get('/:name{[\\w-]+\\.html}', c => page(c, c.req.param('name')));

  const cacheByVersion = (_path: string, c: Context) =>
    c.header('Cache-Control', c.req.query('v') ? 'public, max-age=31536000, immutable' : 'no-cache');
  if (otherMainPage) {
    const otherScript = serveStatic({ root: otherMainPage, onFound: cacheByVersion });
    routes.get('/app.js', (c, next) => (c.req.query('v') === OTHER_SCRIPT ? otherScript(c, next) : next()));
  }
  routes.get('/mobile-ui/ui-package.zip', serveStatic({ path: ARCHIVE, onFound: cacheByVersion }));
  routes.get('/mobile-ui/manifest.json', serveStatic({ path: join(PACKAGE_ROOT, 'manifest.json') }));
  routes.get('*', keptFiles());
  routes.get('*', serveStatic({ rewriteRequestPath: path => join(UI_FOLDER, path), onFound: cacheByVersion }));
  return routes;
}

/** A page asks for a hundred files: those whose address names their version are read once. */
function keptFiles(): MiddlewareHandler {
  const files = new Map<string, { body: ArrayBuffer; headers: Headers }>();
  return async (c, next) => {
    const version = c.req.query('v') && `${c.req.path}?${c.req.query('v')}`;
    if (!version || c.req.header('Range') || c.req.method === 'HEAD') return next();
    const known = files.get(version);
    if (known) return new Response(known.body, { headers: known.headers });
    await next();
    if (!c.res.ok) return;
    const { headers } = c.res;
    const body = await c.res.arrayBuffer();
    files.set(version, { body, headers });
    c.res = new Response(body, { headers });
  };
}

function shownPage(c: Context<RequestContext>, name: string, otherMainPage?: string): Response {
  const isMainPage = name === MAIN_PAGE || name === MAIN_PAGE_ON_DEVICE;
  const shipped = isMainPage ? (isTablet(c) ? MAIN_PAGE_ON_DEVICE : MAIN_PAGE) : name;
  const isOther = isMainPage && otherMainPage && getCookie(c, 'operations');
  const file = join(isOther ? otherMainPage : UI_FOLDER, shipped);
  if (!existsSync(file)) throw new ServiceError(404, 'NOT_FOUND', `The package has no page ${shipped}.`);
  const text = readFileSync(file, 'utf8');
  const policy = /<meta\s+http-equiv="Content-Security-Policy"\s+content="([^"]+)"/i.exec(text)?.[1];
  c.header('Content-Security-Policy', [policy?.replace(/;\s*$/, ''), FRAMED_BY].filter(Boolean).join('; '));
  c.header('Cache-Control', 'no-cache');
  return c.html(isTablet(c) ? withDeviceChannel(nameServiceOrigin(text, new URL(c.req.url).origin)) : text) as Response;
}
