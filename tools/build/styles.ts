import { join } from 'node:path';
import { build } from 'esbuild';
import { refuseTooNew } from './old-browsers';
import { BROWSER_TARGET } from './scripts';

/** Of guests' phones and owners' tablets; it knows some properties only by names of its own. */
const OLDEST_SAFARI = 'safari15';

/** Bundles the style sheets that pages link; fonts and pictures stay files of their own. */
export async function buildStyles(entries: Map<string, string>, outdir: string): Promise<void> {
  if (!entries.size) return;
  await build({
    entryPoints: [...entries].map(([name, file]) => ({ out: name.replace(/\.css$/, ''), in: file })),
    outdir,
    bundle: true,
    minify: true,
    target: [BROWSER_TARGET, OLDEST_SAFARI],
    external: ['/fonts/*', '/assets/*', '/marketing-assets/*'],
    logLevel: 'error',
  });
  refuseTooNew(
    'style',
    [...entries.keys()].map(name => join(outdir, name)),
  );
}
