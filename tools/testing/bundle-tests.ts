import { rmSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type BuildOptions, build, type Metafile, type Plugin } from 'esbuild';
import { textFolder } from '../build/text-folder.mjs';

const BROWSER_MODEL = 'build/happy-dom.mjs';

let modelBundled: Promise<unknown> | undefined;

/** Hundreds of files that most unit tests load; in one they are there in half the time. */
const browserModel: Plugin = {
  name: 'browser-model',
  setup({ onResolve }) {
    onResolve({ filter: /^happy-dom$/ }, async () => {
      modelBundled ??= bundleBrowserModel();
      await modelBundled;
      return { path: pathToFileURL(resolve(BROWSER_MODEL)).href, external: true };
    });
  },
};

/**
 * Bundles test files, with what they share in files of its own. Returns the bundles, first those with most source in
 * their folder.
 */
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
    // Of a thousand icons, tests need a few.
    alias: { lucide: resolve('node_modules/lucide/dist/esm/lucide.mjs') },
    // Read only where a failure names a place: with maps in the files, each start of a test would parse them.
    sourcemap: 'external',
    sourcesContent: false,
    logLevel: 'error',
  } satisfies BuildOptions;
  const { metafile } = await build({ ...settings, entryPoints: files, splitting: true, metafile: true });
  const sources = new Map(files.map(file => [file, sourcesOf(file, metafile)]));
  // A script is imported for what it does, and shared files don't keep the order in which that happens.
  const whole = files.filter(file => sources.get(file)!.some(source => source.endsWith('.script.ts')));
  if (whole.length) await build({ ...settings, entryPoints: whole });
  const sizes = new Map(
    files.map(file => {
      const own = sources.get(file)!.filter(source => dirname(source) === dirname(file));
      return [file, own.reduce((sum, source) => sum + metafile.inputs[source]!.bytes, 0)];
    }),
  );
  return files
    .toSorted((one, other) => sizes.get(other)! - sizes.get(one)!)
    .map(file => join(outdir, relative('.', file).replace(/\.ts$/, '.mjs')));
}

async function bundleBrowserModel(): Promise<void> {
  await build({
    entryPoints: ['happy-dom'],
    outfile: BROWSER_MODEL,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    minify: true,
    // Its classes answer with their names.
    keepNames: true,
    // One of its packages asks for Node's own modules in the old way.
    banner: { js: "import { createRequire } from 'node:module'; const require = createRequire(import.meta.url);" },
    logLevel: 'error',
  });
}

/** The file and all that it imports, straight or by way of others. */
function sourcesOf(file: string, { inputs }: Metafile): string[] {
  const sources = new Set([relative('.', file)]);
  for (const source of sources)
    for (const { path, external } of inputs[source]!.imports) if (!external) sources.add(path);
  return [...sources];
}
