import { spawn } from 'node:child_process';
import { availableParallelism } from 'node:os';
import { join } from 'node:path';
import { filesBelow } from '../build/source-files';
import { buildPackageWithOperations } from '../testing/app-with-operations';
import { bundleTests } from '../testing/bundle-tests';
import { findChromium } from '../testing/chromium';
import { breachesOfDoors, breachesPastDoors } from '../testing/doors';
import { breachesOfCircles } from '../testing/import-circles';
import { breachesOfSending } from '../testing/plain-changes';
import { longestFirst, runTests } from '../testing/run-tests';
import { breachesOfSourceRules } from '../testing/source-rules';
import { breachesOfStateOwners } from '../testing/state-owners';
import { untranslatedSources } from '../texts/missing-texts';
import { faultsInTexts } from '../texts/text-faults';

const STEPS = ['types', 'style', 'unit', 'flows'] as const;
type Step = (typeof STEPS)[number];

const FLOWS = 'build/flows';
const WORKER = 'test/flow-worker.ts';

/** A flow keeps several processes busy, and with more of them at once, all take longer than if they came one by one. */
const AT_ONCE = Math.max(1, Math.round(availableParallelism() * 0.65));

/** `npm test` runs every step; `npm test -- unit cart` only that step, in files whose path holds "cart". */
export default async function test([step, filter = '']: string[]): Promise<void> {
  if (step && !STEPS.includes(step as Step))
    throw new Error(`"${step}" is no step of the tests. Choose one of: ${STEPS.join(', ')}.`);
  const wanted = (name: Step) => !step || step === name;

  const steps: Promise<unknown>[] = [];
  if (wanted('types')) steps.push(check('types', 'node_modules/.bin/tsc', []));
  // That thinks for a while, and the browsers needn't wait for it.
  if (!step) steps.push(check('style', process.execPath, ['tools/run.mjs', 'test', 'style']));
  else if (step === 'style') steps.push(style());
  if (wanted('unit') || wanted('flows')) {
    const prepared = [wanted('flows') ? browserFlows(filter) : [], wanted('unit') ? unitTests(filter) : []];
    const worker = join(FLOWS, WORKER.replace(/ts$/, 'mjs'));
    steps.push(
      Promise.all(prepared).then(([flows, units]) => runTests({ flows: flows!, units: units!, worker }, AT_ONCE)),
    );
  }
  // Whoever looks at the end finds what went wrong there, however much the tests had to say.
  const outcomes = await Promise.allSettled(steps);
  const failures = outcomes.flatMap(outcome =>
    outcome.status === 'rejected' ? [(outcome.reason as Error).message] : [],
  );
  const passed = outcomes.flatMap(outcome => (outcome.status === 'fulfilled' && outcome.value ? [outcome.value] : []));
  const last = `\n${[...passed, ...failures].join('\n\n')}`;
  if (failures.length) throw new Error(last);
  if (passed.length) console.log(last);
}

async function style(): Promise<void> {
  const breaches = [
    ...[...breachesOfSourceRules(), ...breachesOfStateOwners(), ...breachesOfSending()],
    ...[...breachesOfCircles(), ...breachesOfDoors(), ...breachesPastDoors()],
    ...[...faultsInTexts(), ...untranslatedSources()],
  ];
  if (breaches.length) throw new Error(breaches.join('\n'));
  await check('style', 'node_modules/.bin/biome', ['check', '--error-on-warnings', '.']);
}

/** Each file has a process of its own: what one leaves behind would reach the next. */
async function unitTests(filter: string): Promise<string[]> {
  const files = ['src', 'sandbox', 'tools'].flatMap(filesBelow).filter(file => file.endsWith('.test.ts'));
  return longestFirst(await bundleTests(matching(files, filter, 'unit test'), 'build/unit'));
}

async function browserFlows(filter: string): Promise<string[]> {
  const files = matching(
    filesBelow('test').filter(file => file.endsWith('.flow.ts')),
    filter,
    'browser flow',
  );
  process.env.KUVO_CHROMIUM = findChromium();
  const [bundles] = await Promise.all([bundleTests([...files, WORKER], FLOWS), buildPackageWithOperations()]);
  return longestFirst(bundles.filter(bundle => bundle.endsWith('.flow.mjs')));
}

function matching(files: string[], filter: string, kind: string): string[] {
  const found = files.filter(file => file.includes(filter));
  if (!found.length) throw new Error(`No ${kind} was found${filter && ` for "${filter}"`}.`);
  return found;
}

/** Runs a program that says nothing as long as all is well. */
function check(what: string, program: string, options: string[]): Promise<void> {
  return new Promise((done, fail) => {
    const child = spawn(program, options, { stdio: ['ignore', 'pipe', 'pipe'] });
    let said = '';
    for (const output of [child.stdout, child.stderr]) output.setEncoding('utf8').on('data', text => (said += text));
    child.on('error', fail);
    child.on('close', code => (code === 0 ? done() : fail(new Error(`${said}The ${what} found faults.`))));
  });
}
