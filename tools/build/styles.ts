import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { build } from 'esbuild';
import { BROWSER_TARGET } from './scripts';

/** What the oldest web view drops, and the bundler can't always rewrite for it. */
const TOO_NEW = /[{;](inset|(margin|padding|border|inset)-(inline|block)):[^;}]*|:(is|where)\([^)]*\)/;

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
  for (const name of entries.keys()) {
    const found = TOO_NEW.exec(readFileSync(join(outdir, name), 'utf8'));
    if (found) throw new Error(`${name}: ${BROWSER_TARGET} doesn't know "${found[0]}". Write it out.`);
  }
}
