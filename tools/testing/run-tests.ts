import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { relative, resolve } from 'node:path';
import { run } from 'node:test';
import { spec } from 'node:test/reporters';
import { nameSourcePlaces } from './source-places';

/** How long each bundle took when it last ran, in milliseconds. */
const TIMES = 'build/test-times.json';
/** For a file that hangs; a busy machine takes minutes for the longest. */
const LIMIT = 600_000;

/** Flows that fail again before the rest is taken for broken too: where nothing starts, each would take its minute. */
const ENOUGH = 5;

type Say = (text: string) => void;

/**
 * Runs files, each in a process of its own and the first ones first. On a busy machine a browser can be too slow for a
 * flow: those that fail are run once more at the end, each alone. Returns what is said last, and fails with that.
 */
export async function runTests(flows: string[], units: string[], atOnce: number, say: Say = print): Promise<string> {
  const { failures, times } = await runFiles(mixed(flows, units), atOnce, say);
  writeFileSync(TIMES, JSON.stringify({ ...lastTimes(), ...Object.fromEntries(times) }, null, 2));
  const repeated: string[] = [];
  let failedAgain = 0;
  for (const flow of flows) {
    if (!failures.has(flow) || failedAgain === ENOUGH) continue;
    say(`\nOnce more, alone: ${sourceOf(flow)}\n`);
    const again = await runFiles([flow], 1, say);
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

/** Flows wait a lot; the unit tests between them use what they leave free. */
function mixed(flows: string[], units: string[]): string[] {
  const each = Math.ceil(units.length / Math.max(1, flows.length));
  return flows.length
    ? flows.flatMap((flow, place) => [flow, ...units.slice(place * each, (place + 1) * each)])
    : units;
}

/** What failed first in each file that failed, and how long each took. */
async function runFiles(files: string[], atOnce: number, say: Say) {
  const failures = new Map<string, string>();
  const times = new Map<string, number>();
  let failure: string | undefined;
  const tests = run({ files: files.map(file => resolve(file)), concurrency: atOnce, timeout: LIMIT });
  const note = (file: string, duration: number) => times.set(file, (times.get(file) ?? 0) + Math.round(duration));
  tests.on('test:pass', ({ file, nesting, details }) => {
    if (!nesting) note(relative('.', file!), details.duration_ms);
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
  return { failures, times };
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
