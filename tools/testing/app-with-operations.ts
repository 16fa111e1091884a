import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { OTHER_SCRIPT } from '../../sandbox/pages';
import { buildPackage, UI_FOLDER } from '../build/build-package';
import { buildScripts } from '../build/scripts';

/** Where the main page stands whose operations tests can call. */
export const MAIN_PAGE_WITH_OPERATIONS = 'build/app-with-operations';

const LATE_SCRIPTS = /( *<script defer src="\/[\w-]+\.js[^"]*"><\/script>\n)+/;

/**
 * Builds the package, and beside it a main page whose own script says more. It has all of its scripts in one file: to
 * fetch a hundred of them takes a page as long as to run them.
 */
export async function buildPackageWithOperations(): Promise<void> {
  const folder = MAIN_PAGE_WITH_OPERATIONS;
  const app = 'app.js';
  await Promise.all([buildPackage(), buildScripts(new Map([[app, 'test/app-with-operations.ts']]), folder)]);
  const pages = new Map(['index.html', 'app.html'].map(page => [page, readFileSync(join(UI_FOLDER, page), 'utf8')]));
  const [late] = LATE_SCRIPTS.exec(pages.get('index.html')!)!;
  const scripts = [...late.matchAll(/src="\/([\w-]+\.js)/g)].map(([, name]) =>
    readFileSync(join(name === app ? folder : UI_FOLDER, name!), 'utf8'),
  );
  writeFileSync(join(folder, app), scripts.join('\n'));
  const one = `<script defer src="/${app}?v=${OTHER_SCRIPT}"></script>\n`;
  for (const [page, source] of pages) writeFileSync(join(folder, page), source.replace(LATE_SCRIPTS, one));
}
