/*
 * Maps public addresses to the functions that answer them and registers them as GET routes. Each
 * request that isn't a tablet's has its language kept first, and then its page is made.
 */
import type { Context } from 'hono';
import { isTablet } from '../pages';
import { newRoutes, type RequestContext, type Routes, type Service } from '../service/service';
import { appPackage } from './app-packages';
import { homePage, homePageIn } from './home-page';
import { keepLanguage, siteLanguage } from './language';
import { PLAIN_PAGES, plainPage } from './plain';
import { signupPage } from './signup-page';
import { supportFaq } from './support-faq';

type Page = (c: Context<RequestContext>, service: Service) => Response | Promise<Response>;

/** The public pages that the service writes itself, by their address. */
const PAGES: Record<string, Page> = {
  '/': homePage,
  '/id': homePageIn('id'),
  '/zh': homePageIn('zh'),
  '/signup': c => c.html(signupPage(siteLanguage(c))) as Response,
  '/faq': supportFaq,
  ...Object.fromEntries(
    Object.keys(PLAIN_PAGES).map(path => [path, (c => c.html(plainPage(path, siteLanguage(c)))) as Page]),
  ),
};

/**
 * Apart from PAGES, so that isPublic says no to them though publicSite serves both.
 */
const DOWNLOADS: Record<string, Page> = {
  '/mobile-apk/latest.apk': appPackage('kuvo-pos.apk'),
  '/mobile-apk/legacy/latest.apk': appPackage('kuvo-pos-legacy.apk'),
};

/**
 * Takes the exact path without query or closing slash: "/faq" is public, "/faq/" is not.
 */
export function isPublic(path: string): boolean {
  return Object.hasOwn(PAGES, path);
}

export function publicSite(service: Service): Routes {
  const routes = newRoutes();
  for (const [address, page] of Object.entries({ ...PAGES, ...DOWNLOADS }))
    routes.get(address, (c, next) => {
      // A tablet gets no page here; the request goes on to whatever route is registered later.
      if (isTablet(c)) return next();
      keepLanguage(c);
      return page(c, service);
    });
  // Keeps the query, so "/faq/?lang=id" still brings its language to "/faq".
  routes.get('/:page{faq|signup|id|zh|privacy|terms}/', c =>
    c.redirect(`/${c.req.param('page')}${new URL(c.req.url).search}`),
  );
  return routes;
}
