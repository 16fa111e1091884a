import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';

/**
 * `import lists from './folder/all.tsv'` brings every list of that folder, parted by form feeds: so a new screen's
 * texts are one new file.
 * @type {import('esbuild').Plugin}
 */
export const textFolder = {
  name: 'text-folder',
  setup({ onResolve, onLoad }) {
    onResolve({ filter: /\/all\.tsv$/ }, ({ path, resolveDir }) => ({
      path: resolve(resolveDir, path),
      namespace: 'text-folder',
    }));
    onLoad({ filter: /.*/, namespace: 'text-folder' }, ({ path }) => {
      const folder = dirname(path);
      const lists = readdirSync(folder).filter(name => name.endsWith('.tsv'));
      return {
        contents: lists
          .sort()
          .map(name => readFileSync(join(folder, name), 'utf8'))
          .join('\f'),
        loader: 'text',
        watchDirs: [folder],
      };
    });
  },
};
