import { newRoutes, type Routes } from '../service/service';
import { consolePageMarkup } from './page';

const POLICY =
  "default-src 'self'; img-src 'self' data: blob:; style-src 'self' 'unsafe-inline'; frame-ancestors 'none'";

/** The service writes this page itself; its scripts and styles come from the package. */
export function consolePage(): Routes {
  const routes = newRoutes();
  for (const address of ['/zorim', '/migration'])
    routes.get(address, c =>
      c.html(consolePageMarkup(), 200, { 'Content-Security-Policy': POLICY, 'Cache-Control': 'no-cache' }),
    );
  return routes;
}
