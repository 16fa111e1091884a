import { spawn } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { availableParallelism } from 'node:os';
import { resolve } from 'node:path';
import { buildPackage } from '../build/build-package';
import { filesBelow } from '../build/source-files';
import { bundleTests } from '../testing/bundle-tests';
import { findChromium } from '../testing/chromium';
import { breachesOfSourceRules } from '../testing/source-rules';
import { breachesOfStateOwners } from '../testing/state-owners';
import { faultsInTexts } from '../texts/text-faults';

const STEPS = ['types', 'style', 'unit', 'flows'] as const;
type Step = (typeof STEPS)[number];

/** `npm test` runs every step; `npm test -- unit cart` only that step, in files whose path holds "cart". */
export default async function test([step, filter = '']: string[]): Promise<void> {
  if (step && !STEPS.includes(step as Step))
    throw new Error(`"${step}" is no step of the tests. Choose one of: ${STEPS.join(', ')}.`);
  const wanted = (name: Step) => !step || step === name;

  const checks: Promise<void>[] = [];
  if (wanted('types')) checks.push(run('types', 'node_modules/.bin/tsc', []));
  if (wanted('style')) checks.push(style());
  if (wanted('flows')) checks.push(buildPackage().then(() => undefined));
  await settle(checks);
  if (wanted('unit')) await unitTests(filter);
  if (wanted('flows')) await browserFlows(filter);
}

async function style(): Promise<void> {
  const breaches = [...breachesOfSourceRules(), ...breachesOfStateOwners(), ...faultsInTexts()];
  if (breaches.length) throw new Error(breaches.join('\n'));
  await run('style', 'node_modules/.bin/biome', ['check', '--error-on-warnings', '.']);
}

/** One process runs them all: starting one for each file would take longer than the tests. */
async function unitTests(filter: string): Promise<void> {
  const files = ['src', 'sandbox', 'tools'].flatMap(filesBelow).filter(file => file.endsWith('.test.ts'));
  const bundles = await bundleTests(matching(files, filter, 'unit test'), 'build/unit');
  const all = 'build/unit/all.mjs';
  writeFileSync(all, bundles.map(file => `import ${JSON.stringify(resolve(file))};\n`).join(''));
  await run('unit tests', process.execPath, ['--enable-source-maps', '--test-reporter=spec', all]);
}

async function browserFlows(filter: string): Promise<void> {
  const files = filesBelow('test').filter(file => file.endsWith('.flow.ts'));
  const bundles = await bundleTests(matching(files, filter, 'browser flow'), 'build/flows');
  const atOnce = Math.max(1, Math.min(4, Math.floor(availableParallelism() / 2)));
  const options = [
    '--enable-source-maps',
    '--test',
    `--test-concurrency=${atOnce}`,
    '--test-timeout=300000',
    '--test-reporter=spec',
  ];
  await run('browser flows', process.execPath, [...options, ...bundles], { KUVO_CHROMIUM: findChromium() });
}

function matching(files: string[], filter: string, kind: string): string[] {
  const found = files.filter(file => file.includes(filter));
  if (!found.length) throw new Error(`No ${kind} was found${filter && ` for "${filter}"`}.`);
  return found;
}

async function settle(checks: Promise<void>[]): Promise<void> {
  const failures = (await Promise.allSettled(checks)).flatMap(check =>
    check.status === 'rejected' ? [(check.reason as Error).message] : [],
  );
  if (failures.length) throw new Error(failures.join('\n'));
}

function run(what: string, program: string, options: string[], env: Record<string, string> = {}): Promise<void> {
  return new Promise((done, fail) => {
    const child = spawn(program, options, { stdio: 'inherit', env: { ...process.env, ...env } });
    child.on('error', fail);
    child.on('exit', code =>
      code === 0 ? done() : fail(new Error(`The ${what} found faults; they are listed above.`)),
    );
  });
}
