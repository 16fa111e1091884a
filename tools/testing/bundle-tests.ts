import { rmSync } from 'node:fs';
import { join, relative } from 'node:path';
import { build } from 'esbuild';
import { textFolder } from '../build/text-folder.mjs';

/** Bundles each test file by itself and returns the bundles. */
export async function bundleTests(files: string[], outdir: string): Promise<string[]> {
  rmSync(outdir, { recursive: true, force: true });
  await build({
    entryPoints: files,
    outdir,
    outbase: '.',
    outExtension: { '.js': '.mjs' },
    bundle: true,
    loader: { '.tsv': 'text' },
    plugins: [textFolder],
    platform: 'node',
    format: 'esm',
    target: 'node20',
    packages: 'external',
    // Read only where a failure names a place: with maps in the files, each start of a test would parse them.
    sourcemap: 'external',
    sourcesContent: false,
    logLevel: 'error',
  });
  return files.map(file => join(outdir, relative('.', file).replace(/\.ts$/, '.mjs')));
}
