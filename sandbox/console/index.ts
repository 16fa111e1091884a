/*
 * Serves four addresses with pages built on the server, each sent with the same content policy and
 * caching rule.
 */
import { newRoutes, type Routes } from '../service/service';
import { debugPageMarkup } from './debug-page';
import { consolePageMarkup } from './page';
import { workspacePageMarkup } from './workspace-page';

/**
 * Scripts fall under default-src, so only files from this origin run and an inline script would be
 * blocked, while inline styles are allowed. No site may frame these pages.
 */
const POLICY =
  "default-src 'self'; img-src 'self' data: blob:; style-src 'self' 'unsafe-inline'; frame-ancestors 'none'";

/** The service writes these pages itself; their scripts and styles come from the package. */
export function consolePage(): Routes {
  const routes = newRoutes();
  const pages = {
    '/zorim': consolePageMarkup,
    '/migration': consolePageMarkup,
    '/debug': debugPageMarkup,
    '/zorim/ext': workspacePageMarkup,
  };
  // The markup is built anew for each request, and no-cache makes a browser ask again before it
  // reuses a stored copy.
  for (const [address, markup] of Object.entries(pages))
    routes.get(address, c => c.html(markup(), 200, { 'Content-Security-Policy': POLICY, 'Cache-Control': 'no-cache' }));
  return routes;
}
