import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { relative, resolve } from 'node:path';
import { run } from 'node:test';
import { spec } from 'node:test/reporters';
import { nameSourcePlaces } from './source-places';

/** How long each bundle took when it last ran, in milliseconds. */
const TIMES = 'build/test-times.json';
/** For a file that hangs; a busy machine takes minutes for the longest. */
const LIMIT = 600_000;

/** Runs files, each in a process of its own and the first ones first, with one report. Fails with the first failure. */
export async function runTests(files: string[], atOnce: number): Promise<void> {
  const times = new Map<string, number>();
  let firstFailure: string | undefined;
  const note = (file: string | undefined, nesting: number, duration: number) => {
    if (!file || nesting) return;
    const bundle = relative('.', file);
    times.set(bundle, (times.get(bundle) ?? 0) + Math.round(duration));
  };
  const tests = run({ files: files.map(file => resolve(file)), concurrency: atOnce, timeout: LIMIT });
  tests.on('test:pass', ({ file, nesting, details }) => note(file, nesting, details.duration_ms));
  tests.on('test:fail', ({ file, line, column, nesting, details, name }) => {
    note(file, nesting, details.duration_ms);
    // A suite only fails with what is in it, which was told before.
    firstFailure ??= nameSourcePlaces(`${name}\n  at ${file}:${line}:${column}\n  ${reason(details.error)}`);
  });
  for await (const text of tests.compose(new spec())) process.stdout.write(nameSourcePlaces(String(text)));
  writeFileSync(TIMES, JSON.stringify({ ...lastTimes(), ...Object.fromEntries(times) }, null, 2));
  if (firstFailure) throw new Error(`Tests failed; they are listed above. The first of them: ${firstFailure}`);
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
