import type { Mock, TestContext } from 'node:test';
import { draw } from '../../src/shared/page/html';
import { signInScreen } from '../../src/shell/account/sign-in-screen';
import { $ } from '../../src/shell/dom';
import { shellFrame } from '../../src/shell/navigation/shell-frame';
import { setShown } from '../../src/shell/navigation/visible-screen';

/** The regions of the main page, for `usePage`. */
export const MAIN_PAGE = `
  <div id="toast-stack"></div>
  <main id="auth-screen" hidden></main>
  <div id="app-shell" hidden></div>
  <div id="modal-root"></div>`;

/** Draws the sign-in screen and the shell, as the page's start does. */
export function drawMainPage(): void {
  draw($('#auth-screen')!, signInScreen());
  draw($('#app-shell')!, shellFrame());
  for (const id of ['auth-screen', 'app-shell']) setShown($(`#${id}`)!, false);
  for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
}

export const toasts = (): string[] =>
  [...$('#toast-stack')!.children].map(notice => notice.querySelector('span')!.textContent ?? '');

/** A refusal of the service. */
export const refused = (status: number, code: string, message = code, details: unknown = null): Response =>
  Response.json({ error: { code, message, details } }, { status });

/** An answer that stops on its way, on a line that holds. */
export const stalled = (): Promise<never> => new Promise(() => {});

/** Whoever gives up a request hears no more of it. */
function end(signal: RequestInit['signal']): Promise<never> {
  return new Promise((_, fail) =>
    signal?.addEventListener('abort', () => fail(new DOMException('The request was ended.', 'AbortError'))),
  );
}

/** Lets the page's clock run on, `t.mock.timers` being in charge of it, until the work is over; fails when it never is. */
export async function endsWithin<Result>(t: TestContext, ms: number, work: Promise<Result>): Promise<Result> {
  let isOver = false;
  const end = () => {
    isOver = true;
  };
  work.then(end, end);
  for (let passed = 0; passed <= ms && !isOver; passed += 500) {
    for (let turn = 0; turn < 20; turn++) await new Promise(setImmediate);
    if (!isOver) t.mock.timers.tick(500);
  }
  if (!isOver) throw new Error(`This never ended.`);
  return work;
}

export type Answers = Record<string, object | null | (() => object | null | Promise<object | null>)>;

/**
 * Answers the page's requests from a table by "METHOD /path"; returns what was sent, in that form. Requests that only
 * `reads` answers are left out: a view may be drawn again as often as it likes.
 */
export function answerRequests(
  t: TestContext,
  answers: Answers,
  reads: Answers = {},
): { request: string; body: unknown }[] {
  const sent: { request: string; body: unknown }[] = [];
  // A second double on top of the first would outlive the test.
  (globalThis.fetch as Partial<Mock<typeof fetch>>).mock?.restore();
  t.mock.method(globalThis, 'fetch', async (url: string, { method = 'GET', body, signal }: RequestInit = {}) => {
    const request = `${method} ${url.split('?')[0]}`;
    const isRead = !(request in answers) && request in reads;
    if (!isRead)
      sent.push({ request, body: typeof body === 'string' && body.startsWith('{') ? JSON.parse(body) : body });
    if (!(request in answers) && !isRead) throw new Error(`The test gives no answer to ${request}.`);
    const answer = (isRead ? reads : answers)[request]!;
    const reply = typeof answer === 'function' ? await Promise.race([answer(), end(signal)]) : answer;
    if (reply instanceof Response) return reply.clone();
    return reply === null ? new Response(null, { status: 204 }) : Response.json(reply);
  });
  return sent;
}
