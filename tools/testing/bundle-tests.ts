import { rmSync } from 'node:fs';
import { join, relative, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type BuildOptions, build, type Metafile, type Plugin } from 'esbuild';
import { textFolder } from '../build/text-folder.mjs';

const BROWSER_MODEL = 'build/happy-dom.mjs';

/** Hundreds of files that most tests load; in one they are there in half the time. */
const browserModel: Plugin = {
  name: 'browser-model',
  setup({ onResolve }) {
    onResolve({ filter: /^happy-dom$/ }, () => ({ path: pathToFileURL(resolve(BROWSER_MODEL)).href, external: true }));
  },
};

/** Bundles test files, with what they share in files of its own, and returns the bundles. */
export async function bundleTests(files: string[], outdir: string): Promise<string[]> {
  rmSync(outdir, { recursive: true, force: true });
  const settings = {
    outdir,
    outbase: '.',
    outExtension: { '.js': '.mjs' },
    bundle: true,
    loader: { '.tsv': 'text' },
    plugins: [textFolder, browserModel],
    platform: 'node',
    format: 'esm',
    target: 'node20',
    packages: 'external',
    // Read only where a failure names a place: with maps in the files, each start of a test would parse them.
    sourcemap: 'external',
    sourcesContent: false,
    logLevel: 'error',
  } satisfies BuildOptions;
  const [{ metafile }] = await Promise.all([
    build({ ...settings, entryPoints: files, splitting: true, metafile: true }),
    bundleBrowserModel(),
  ]);
  const whole = files.filter(file => importsScript(file, metafile));
  if (whole.length) await build({ ...settings, entryPoints: whole });
  return files.map(file => join(outdir, relative('.', file).replace(/\.ts$/, '.mjs')));
}

async function bundleBrowserModel(): Promise<void> {
  await build({
    entryPoints: ['happy-dom'],
    outfile: BROWSER_MODEL,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    // Its classes answer with their names.
    keepNames: true,
    // One of its packages asks for Node's own modules in the old way.
    banner: { js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);" },
    logLevel: 'error',
  });
}

/** A script is imported for what it does, and shared files don't keep the order in which that happens. */
function importsScript(file: string, { inputs }: Metafile): boolean {
  const seen = new Set([relative('.', file)]);
  for (const source of seen) {
    if (source.endsWith('.script.ts')) return true;
    for (const { path } of inputs[source]?.imports ?? []) seen.add(path);
  }
  return false;
}
