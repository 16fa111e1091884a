import type { Context } from 'hono';
import { isTablet } from '../pages';
import { newRoutes, type RequestContext, type Routes, type Service } from '../service/service';
import { homePage, homePageIn } from './home-page';
import { supportFaq } from './support-faq';

type Page = (c: Context<RequestContext>, service: Service) => Response | Promise<Response>;

/** The public pages that the service writes itself, by their address. */
const PAGES: Record<string, Page> = {
  '/': homePage,
  '/id': homePageIn('id'),
  '/zh': homePageIn('zh'),
  '/faq': supportFaq,
};

export function isPublic(path: string): boolean {
  return Object.hasOwn(PAGES, path);
}

export function publicSite(service: Service): Routes {
  const routes = newRoutes();
  for (const [address, page] of Object.entries(PAGES))
    routes.get(address, (c, next) => (isTablet(c) ? next() : page(c, service)));
  return routes;
}
