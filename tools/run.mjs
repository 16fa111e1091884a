// Runs one of the project's commands: installs what is missing, bundles tools/commands/NAME.ts and starts it.
import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

const root = join(dirname(fileURLToPath(import.meta.url)), '..');
const [command = '', ...options] = process.argv.slice(2);
const source = join(root, 'tools/commands', `${command}.ts`);

function stop(sentence) {
  console.error(sentence);
  process.exit(1);
}

/**
 * Compares package-lock.json with the lock file that npm leaves in node_modules, entry by entry: a
 * version that differs or is absent there means an install. The entry '' is the project itself,
 * and an optional package may rightly be absent, as on another platform, so neither counts.
 */
function packagesInstalled() {
  const installed = join(root, 'node_modules/.package-lock.json');
  if (!existsSync(installed)) return false;
  const wanted = JSON.parse(readFileSync(join(root, 'package-lock.json'), 'utf8')).packages;
  const present = JSON.parse(readFileSync(installed, 'utf8')).packages;
  return Object.entries(wanted).every(
    ([path, { version, optional }]) => path === '' || optional || present[path]?.version === version,
  );
}

function install() {
  console.log('Installing packages. This can take some minutes…');
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  // Only npm's error stream is shown. On Windows npm is a .cmd script, which needs a shell to
  // start.
  const settings = { cwd: root, stdio: ['ignore', 'ignore', 'inherit'], shell: process.platform === 'win32' };
  try {
    // This takes exactly the locked versions, but fails when the lock file and package.json
    // disagree; the second attempt may then settle on versions anew.
    execFileSync(npm, ['ci', '--no-audit', '--no-fund'], settings);
  } catch {
    try {
      execFileSync(npm, ['install', '--no-audit', '--no-fund'], settings);
    } catch {
      stop('The packages could not be installed. Check the network connection and run the command again.');
    }
  }
}

if (Number(process.versions.node.split('.')[0]) < 20)
  stop(`Node.js 20 or newer is needed; this is ${process.versions.node}.`);
// The pattern lets no dot or slash into the path, so `../run` is refused, as is an empty command.
if (!/^[a-z-]+$/.test(command) || !existsSync(source)) stop(`There is no command "${command}". See the README.`);
if (!packagesInstalled()) install();

/**
 * Imported only here, because a static import would be resolved before the install could bring
 * esbuild.
 */
const { build } = await import('esbuild');
const { textFolder } = await import('./build/text-folder.mjs');
const bundle = join(root, 'build/tools', `${command}.mjs`);
try {
  await build({
    entryPoints: [source],
    outfile: bundle,
    bundle: true,
    loader: { '.tsv': 'text' },
    plugins: [textFolder],
    platform: 'node',
    format: 'esm',
    packages: 'external',
    sourcemap: 'inline',
    logLevel: 'error',
  });
} catch {
  stop('The tools could not be built; the messages above say where.');
}
process.chdir(root);
// The sandbox's log names the place in the source where a request failed.
if (command === 'start') process.setSourceMapsEnabled(true);
process.argv = [process.argv[0], bundle, ...options];
try {
  const { default: run } = await import(pathToFileURL(bundle).href);
  await run(options);
} catch (error) {
  stop(process.env.KUVO_DEBUG ? error.stack : error.message);
}
