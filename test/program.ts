import assert from 'node:assert/strict';
import { after, before } from 'node:test';
import { setTimeout } from 'node:timers/promises';
import { isDeepStrictEqual } from 'node:util';
import { type Browser, type BrowserContext, chromium, type Frame, type Page } from 'playwright-core';
import type { Sandbox, SandboxOptions } from '../sandbox/sandbox';
import { startSandbox } from '../sandbox/server';
import { MAIN_PAGE_WITH_OPERATIONS } from '../tools/testing/app-with-operations';
import { findChromium } from '../tools/testing/chromium';
import { PATIENCE } from '../tools/testing/until';
import { MARKED_NAMES, MERCHANT_MARK, noteSeenTexts, SEEN_TEXTS } from '../tools/texts/seen-texts';

const seenTexts = process.env[SEEN_TEXTS];

export interface Tablet {
  device: Page;
  register: Frame;
}

export interface Program {
  sandbox: Sandbox;
  /** When its service started. The demo's last guests have ordered some minutes before. */
  begun: number;
  /** A desktop browser window with a sign-in of its own, in English; '' leaves the language to the program. */
  desktop(language?: string): Promise<Page>;
  /** The simulated tablet: its outer page, which `prepare` gets before it opens, and the register in its frame. */
  tablet(prepare?: (device: Page) => Promise<unknown>): Promise<Tablet>;
  /** A window of another size, for the customers' pages. */
  window(options: Parameters<Browser['newContext']>[0]): Promise<Page>;
}

/** Keeps requests to an address on their way until the answer is called. A fixed delay would race with the test. */
export async function holdRequests(page: Page, method: string, path: RegExp): Promise<() => void> {
  let letGo = () => {};
  const free = new Promise<void>(done => {
    letGo = done;
  });
  await page.route(
    ({ pathname }) => path.test(pathname),
    async route => {
      if (route.request().method() === method) await free;
      await route.fallback();
    },
  );
  return letGo;
}

/** Reads until it is what is expected: what a press brings may come a moment after it. It reads less and less often. */
export async function eventually<Value>(read: () => Promise<Value>, expected: Value): Promise<void> {
  const end = performance.now() + PATIENCE;
  let found = await read();
  let pause = 50;
  while (!isDeepStrictEqual(found, expected) && performance.now() < end) {
    await setTimeout(pause);
    pause = Math.min(pause * 1.5, 400);
    found = await read();
  }
  assert.deepEqual(found, expected);
}

/** Chromium takes a busy machine for a poor connection, and the register then puts off what can wait. */
function sayConnectionIsGood(): void {
  const connection = { saveData: false, effectiveType: '4g', rtt: 50, downlink: 10 };
  Object.defineProperty(navigator, 'connection', { value: connection, configurable: true });
}

/** Nobody looks at the pages, and to paint them would take a fifth of the time. */
function paintNothing(): void {
  const style = new CSSStyleSheet();
  style.replaceSync(':root { opacity: 0 !important }');
  document.adoptedStyleSheets = [style];
}

/** All flows of this process share it: each has windows of its own, which know nothing of each other. */
let browser: Promise<Browser> | undefined;
let isKept = false;

function openBrowser(): Promise<Browser> {
  browser ??= chromium
    .launch({
      executablePath: findChromium(),
      // A process that takes too long is ended by this signal, and with it its browser; heard here, it would be ignored.
      handleSIGTERM: false,
      // A camera, which no window asks about.
      args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
    })
    .then(opened =>
      opened.on('disconnected', () => {
        browser = undefined;
      }),
    );
  return browser;
}

/** For several flows in turn: the browser stays open from one to the next, until the answer is called. */
export function keepBrowser(): () => Promise<void> {
  isKept = true;
  return async () => (await browser)?.close();
}

/** Runs the whole program for the tests of the surrounding `describe`: fresh data, a port of its own, windows. */
export function useProgram(options: Partial<SandboxOptions> = {}): Program {
  const contexts: BrowserContext[] = [];
  const program = {} as Program;

  async function open(settings: Parameters<Browser['newContext']>[0], language = 'en'): Promise<Page> {
    const localStorage = language ? [{ name: 'zavpos_language', value: language }] : [];
    const origins = [program.sandbox.browserUrl, program.sandbox.tabletUrl].map(origin => ({ origin, localStorage }));
    const context = await (await openBrowser()).newContext({
      locale: 'en-GB',
      timezoneId: 'Asia/Jakarta',
      // Whatever moves is painted again and again; a flow about motion asks for it.
      reducedMotion: 'reduce',
      storageState: { cookies: [], origins },
      ...settings,
    });
    contexts.push(context);
    const close = context.close.bind(context);
    context.close = async options => {
      // What is still being answered by then can't arrive, and its failure would be that of the whole process.
      await Promise.all(context.pages().map(page => page.unrouteAll({ behavior: 'ignoreErrors' })));
      await close(options);
    };
    await context.addInitScript(sayConnectionIsGood);
    await context.addInitScript(paintNothing);
    if (seenTexts) await noteSeenTexts(context, seenTexts);
    context.setDefaultTimeout(PATIENCE);
    return context.newPage();
  }

  program.desktop = language => open({ viewport: { width: 1440, height: 900 } }, language);
  program.tablet = async prepare => {
    const device = await open({ viewport: { width: 1640, height: 900 }, hasTouch: true });
    await prepare?.(device);
    await device.goto(program.sandbox.tabletUrl);
    const frame = await device.waitForSelector('iframe');
    return { device, register: (await frame.contentFrame())! };
  };
  program.window = settings => open(settings);
  before(async () => {
    const collecting = process.env[MARKED_NAMES] ? { merchantMark: MERCHANT_MARK } : {};
    program.begun = Date.now();
    program.sandbox = await startSandbox({
      ...{ port: 0, dataFile: ':memory:', quiet: true, days: 3, otherMainPage: MAIN_PAGE_WITH_OPERATIONS },
      ...collecting,
      ...options,
    });
  });
  after(async () => {
    await Promise.all(contexts.map(context => context.close()));
    if (!isKept) await (await browser)?.close();
    await program.sandbox?.close();
    assert.deepEqual(program.sandbox?.unanswered(), [], 'The sandbox does not answer these requests yet.');
  });
  return program;
}
