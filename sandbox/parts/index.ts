/*
 * Serves the parts page, its styles and its script; all three are read or bundled anew at each
 * request, so an edit shows after a reload.
 */
import { readFileSync } from 'node:fs';
import { buildSync } from 'esbuild';
import { newRoutes, type Routes } from '../service/service';

/** The page that shows what screens are made of; it is bundled when somebody opens it. */
export function partsPage(): Routes {
  const routes = newRoutes();
  // The path is relative, so the process must run from the folder that holds sandbox.
  routes.get('/parts', c => c.html(readFileSync('sandbox/parts/parts.html', 'utf8')));
  routes.get('/parts/parts.css', c =>
    c.body(readFileSync('sandbox/parts/parts.css', 'utf8'), 200, { 'Content-Type': 'text/css' }),
  );
  routes.get('/parts/parts.js', c => {
    const { outputFiles } = buildSync({
      entryPoints: ['sandbox/parts/parts.ts'],
      bundle: true,
      write: false,
      format: 'iife',
      target: 'chrome84',
      charset: 'utf8',
      loader: { '.tsv': 'text' },
      logLevel: 'error',
    });
    return c.body(outputFiles[0]!.text, 200, { 'Content-Type': 'text/javascript' });
  });
  return routes;
}
