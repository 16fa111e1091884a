import { build, type Metafile } from 'esbuild';
import { refuseTooNew } from './old-browsers';
import { preparedValues } from './prepared-values';

/** The oldest web view that the register runs in. */
export const BROWSER_TARGET = 'chrome84';

/** Bundles each NAME.script.ts as one classic script with a scope of its own. */
export async function buildScripts(entries: Map<string, string>, outdir: string): Promise<void> {
  if (!entries.size) return;
  const result = await build({
    entryPoints: [...entries].map(([name, file]) => ({ out: name.replace(/\.js$/, ''), in: file })),
    outdir,
    bundle: true,
    format: 'iife',
    platform: 'browser',
    target: BROWSER_TARGET,
    charset: 'utf8',
    loader: { '.tsv': 'text' },
    plugins: [preparedValues],
    minify: true,
    legalComments: 'none',
    metafile: true,
    logLevel: 'error',
  });
  refuseSharedState(result.metafile);
  refuseTooNew(
    'selector',
    Object.keys(result.metafile.inputs).filter(file => /^src\/.*\.ts$/.test(file)),
  );
  refuseTooNew('call', Object.keys(result.metafile.outputs));
}

/** Two scripts that no page loads together may share files. */
const TAKES_THE_PLACE_OF: Readonly<Record<string, string>> = { 'guest-i18n.js': 'i18n.js' };

/** A file with state that lands in two scripts would have two states; lists of texts have none. */
function refuseSharedState(metafile: Metafile): void {
  const owners = new Map<string, string>();
  for (const [file, { inputs }] of Object.entries(metafile.outputs)) {
    const output = file.replace(/[^/]+$/, name => TAKES_THE_PLACE_OF[name] ?? name);
    for (const [input, { bytesInOutput }] of Object.entries(inputs)) {
      if (!bytesInOutput || !input.startsWith('src/') || /^src\/shared\/|\.tsv$/.test(input)) continue;
      const other = owners.get(input);
      if (other && other !== output)
        throw new Error(
          `${input} lands in two scripts (${other} and ${output}). Reach it through the page-global object of its own script, or move it to src/shared/ if it holds no state.`,
        );
      owners.set(input, output);
    }
  }
}
