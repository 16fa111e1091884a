import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { relative, resolve } from 'node:path';
import { run } from 'node:test';
import { spec } from 'node:test/reporters';
import { END_OF, LIMIT, queueFlows } from './flow-queue';
import { nameSourcePlaces } from './source-places';

/** How long each bundle took when it last ran, in milliseconds. */
const TIMES = 'build/test-times.json';
/** A worker ends a flow that hangs; this is for the case that it hangs itself. */
const LIMIT_OF_WORKERS = 4 * LIMIT;

/** Flows that fail again before the rest is taken for broken too: where nothing starts, each would take its minute. */
const ENOUGH = 5;

type Say = (text: string) => void;

interface Tests {
  flows: string[];
  units: string[];
  /** Runs the flows of the queue, until none is left. */
  worker: string;
}

/**
 * Runs unit tests, each file in a process of its own, and beside them the flows: several workers take one after the
 * other, the first ones first. On a busy machine a browser can be too slow for a flow: those that fail are run once more
 * at the end, each alone. Returns what is said last, and fails with that.
 */
export async function runTests({ flows, units, worker }: Tests, atOnce: number, say: Say = print): Promise<string> {
  queueFlows(flows);
  const workers = flows.slice(0, atOnce).map(() => worker);
  // Flows wait a lot: one more file at a time uses what they leave free.
  const together = workers.length ? { atOnce: atOnce + 1, limit: LIMIT_OF_WORKERS } : { atOnce, limit: LIMIT };
  const { failures, times, passed } = await runFiles([...workers, ...units], together, say);
  for (const flow of flows)
    if (!failures.has(flow) && !passed.has(END_OF + flow)) failures.set(flow, 'Its process ended before it.');
  // What a worker fails with is told of its flow.
  if (flows.some(flow => failures.has(flow))) failures.delete(worker);
  writeFileSync(TIMES, JSON.stringify({ ...lastTimes(), ...Object.fromEntries(times) }, null, 2));
  const repeated: string[] = [];
  let failedAgain = 0;
  for (const flow of flows) {
    if (!failures.has(flow) || failedAgain === ENOUGH) continue;
    say(`\nOnce more, alone: ${sourceOf(flow)}\n`);
    const again = await runFiles([flow], { atOnce: 1, limit: LIMIT }, say);
    if (again.failures.size) failedAgain++;
    else {
      failures.delete(flow);
      repeated.push(`\n  ${sourceOf(flow)} (${Math.ceil(again.times.get(flow)! / 1000)} s)`);
    }
  }
  const last = repeated.length ? `Passed when repeated:${repeated.join('')}\n\n` : '';
  if (!failures.size) return `${last}All tests passed.`;
  const failed = [...failures.keys()].map(file => `\n  ${sourceOf(file)}`).join('');
  const [first] = failures.values();
  throw new Error(`${last}Tests failed, and are listed above, in:${failed}\nThe first of them: ${first}`);
}

/** What failed first in each file that failed, how long each took, and the tests that passed, but for those in suites. */
async function runFiles(files: string[], { atOnce, limit }: { atOnce: number; limit: number }, say: Say) {
  const failures = new Map<string, string>();
  const times = new Map<string, number>();
  const passed = new Set<string>();
  let failure: string | undefined;
  const tests = run({ files: files.map(file => resolve(file)), concurrency: atOnce, timeout: limit });
  const note = (file: string, duration: number) => times.set(file, (times.get(file) ?? 0) + Math.round(duration));
  tests.on('test:pass', ({ file, name, nesting, details }) => {
    if (nesting) return;
    note(relative('.', file!), details.duration_ms);
    passed.add(name);
  });
  tests.on('test:fail', ({ file, line, column, nesting, details, name }) => {
    // A suite only fails with what is in it, which was told before.
    failure ??= nameSourcePlaces(`${name}\n  at ${file}:${line}:${column}\n  ${reason(details.error)}`);
    // What is shared by several files may have its tests in another; their suite stands in the file itself.
    if (nesting) return;
    const bundle = relative('.', file!);
    note(bundle, details.duration_ms);
    if (!failures.has(bundle)) failures.set(bundle, failure);
    failure = undefined;
  });
  for await (const text of tests.compose(new spec())) say(nameSourcePlaces(String(text)));
  return { failures, times, passed };
}

function print(text: string): void {
  process.stdout.write(text);
}

function sourceOf(bundle: string): string {
  return bundle.replace(/^build\/\w+\//, '').replace(/\.mjs$/, '.ts');
}

function reason({ cause, message }: Error): string {
  return cause instanceof Error ? (cause.stack ?? cause.message) : message;
}

/** So that no long one is left over at the end. What never ran may take long: it comes first, in the given order. */
export function longestFirst(files: string[]): string[] {
  const times = lastTimes();
  const efforts = new Map(files.map(file => [file, times[file] ?? LIMIT]));
  return files.toSorted((one, other) => efforts.get(other)! - efforts.get(one)!);
}

function lastTimes(): Record<string, number> {
  return existsSync(TIMES) ? (JSON.parse(readFileSync(TIMES, 'utf8')) as Record<string, number>) : {};
}
