/*
 * An esbuild plugin that runs matching modules during the build: it bundles one in memory, imports
 * the result and hands esbuild a module of constants in its place.
 */
import { build, type Plugin } from 'esbuild';
import { textFolder } from './text-folder.mjs';

/** A NAME.prepared.ts runs while the package is built, and only the values that it exports ship. */
export const preparedValues: Plugin = {
  name: 'prepared-values',
  setup({ onLoad }) {
    onLoad({ filter: /\.prepared\.ts$/ }, async ({ path }) => {
      const { outputFiles } = await build({
        entryPoints: [path],
        bundle: true,
        write: false,
        format: 'esm',
        platform: 'node',
        loader: { '.tsv': 'text' },
        plugins: [textFolder],
        logLevel: 'error',
      });
      const script = Buffer.from(outputFiles[0]!.contents).toString('base64');
      const values: object = await import(`data:text/javascript;base64,${script}`);
      // Values pass through JSON, so plain data arrives whole, while a function would become
      // `undefined` and a Date a string.
      const lines = Object.entries(values).map(([name, value]) => `export const ${name} = ${JSON.stringify(value)};`);
      return { contents: lines.join('\n'), loader: 'js' };
    });
  },
};
