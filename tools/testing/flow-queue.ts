import { mkdirSync, readdirSync, readFileSync, rmSync, unlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const QUEUE = 'build/flow-queue';
/** For a file that hangs; a busy machine takes minutes for the longest. */
export const LIMIT = 600_000;
/** A test that is called this, and after it the bundle, stands at the end of each. */
export const END_OF = 'end of ';

/** Bundles that wait for a process that runs them, in this order. */
export function queueFlows(bundles: string[]): void {
  rmSync(QUEUE, { recursive: true, force: true });
  mkdirSync(QUEUE, { recursive: true });
  for (const [place, bundle] of bundles.entries()) writeFileSync(join(QUEUE, String(place).padStart(4, '0')), bundle);
}

/** The next one, for the process that asks; nothing when none is left. */
export function takeFlow(): string | undefined {
  for (const name of readdirSync(QUEUE).sort())
    try {
      const bundle = readFileSync(join(QUEUE, name), 'utf8');
      unlinkSync(join(QUEUE, name));
      return bundle;
    } catch {
      // Another process was quicker.
    }
  return undefined;
}
