import type { Browser, Frame, Page } from 'playwright-core';
import type { Sandbox } from '../../sandbox/sandbox';

export interface Measurement {
  what: string;
  /** With its unit, as it shall be printed. */
  figure: string;
  /** What it should stay under, with its unit. */
  target?: string;
}

export interface Bench {
  sandbox: Sandbox;
  browser: Browser;
  /** A fresh window whose processor is slowed four times, about as slow as a register tablet. */
  slowPage(options?: Parameters<Browser['newContext']>[0]): Promise<Page>;
}

/** Each NAME.bench.ts beside this file exports one of these; `npm run bench` prints what they return. */
export type Measure = (bench: Bench) => Promise<Measurement[]>;

declare global {
  /** Resolves once the frame that comes next has been drawn. */
  var frameDrawn: () => Promise<void>;
}

/** Runs in every measured page. */
export function provideFrameDrawn(): void {
  const scheduler = (globalThis as unknown as { scheduler: Scheduler }).scheduler;
  globalThis.frameDrawn = () =>
    new Promise(drawn =>
      requestAnimationFrame(() => {
        // A frame after a long one goes before any task. Its beginning is the end of the one before, too.
        requestAnimationFrame(() => drawn());
        scheduler.postTask(drawn, { priority: 'user-blocking' });
      }),
    );
}

interface Scheduler {
  postTask(task: () => void, options: { priority: string }): void;
}

export function milliseconds(value: number): string {
  return `${value < 10 ? value.toFixed(1) : Math.round(value)} ms`;
}

/** The value that this share of the samples stays under. */
export function percentile(samples: number[], share: number): number {
  const sorted = [...samples].sort((a, b) => a - b);
  return sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * share))] ?? 0;
}

/** Notes how long it takes from what a person does, through the event that follows, to the end of the frame that shows it. */
export function noteFrames(page: Page, cause: string, effect: string): Promise<void> {
  return page.evaluate(
    ({ cause, effect }) => {
      const times: number[] = [];
      Object.assign(globalThis, { drawnAfter: times });
      let begun = 0;
      addEventListener(cause, ({ timeStamp }) => (begun = timeStamp), true);
      const note = async (from: number) => {
        await frameDrawn();
        times.push(performance.now() - from);
      };
      addEventListener(effect, () => void note(begun), true);
    },
    { cause, effect },
  );
}

/** Those times. */
export function drawnAfter(page: Page): Promise<number[]> {
  return page.evaluate(() => (globalThis as unknown as { drawnAfter: number[] }).drawnAfter);
}

/** Types each word into the field with the focus, and empties it again. */
export async function typeWords(page: Page, words: readonly string[]): Promise<void> {
  for (const word of words) {
    for (const letter of word) {
      await page.keyboard.press(letter === ' ' ? 'Space' : letter);
      await page.waitForTimeout(150);
    }
    await page.keyboard.press('ControlOrMeta+a');
    await page.waitForTimeout(150);
    await page.keyboard.press('Backspace');
    await page.waitForTimeout(250);
  }
}

/** Each key in a search, until what it finds has been drawn. */
export async function searchTimes(page: Page, field: string, words: string[]): Promise<number[]> {
  await noteFrames(page, 'keydown', 'input');
  await page.locator(field).focus();
  await typeWords(page, [...words, ...words, ...words]);
  return drawnAfter(page);
}

/** From the address until the view has been drawn and takes presses. */
export function openAddress(address: string): Promise<number> {
  const started = performance.now();
  const host = document.getElementById('main-content')!;
  return new Promise(done => {
    const drawn = new MutationObserver(() => {
      if (host.getAttribute('aria-busy') !== 'false') return;
      drawn.disconnect();
      void frameDrawn().then(() => done(performance.now() - started));
    });
    drawn.observe(host, { attributeFilter: ['aria-busy'] });
    location.hash = address;
  });
}

/** A press waits as long as something else runs: a timer that comes late tells for how long. */
export async function longestWait(register: Frame, work: () => Promise<void>): Promise<number> {
  const onPage = await register.evaluateHandle<{ work: typeof work }>(`({ work: ${work} })`);
  return onPage.evaluate(async page => {
    const quiet = () => new Promise(done => setTimeout(done, 1200));
    await quiet();
    let longest = 0;
    let last = performance.now();
    const watch = setInterval(() => {
      longest = Math.max(longest, performance.now() - last);
      last = performance.now();
    }, 0);
    await page.work();
    await quiet();
    clearInterval(watch);
    return longest;
  });
}
