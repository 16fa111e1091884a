import { build } from 'esbuild';
import { BROWSER_TARGET } from './scripts';

/** Bundles the style sheets that pages link; fonts and pictures stay files of their own. */
export async function buildStyles(entries: Map<string, string>, outdir: string): Promise<void> {
  if (!entries.size) return;
  await build({
    entryPoints: [...entries].map(([name, file]) => ({ out: name.replace(/\.css$/, ''), in: file })),
    outdir,
    bundle: true,
    minify: true,
    target: BROWSER_TARGET,
    external: ['/fonts/*', '/assets/*', '/marketing-assets/*'],
    logLevel: 'error',
  });
}
