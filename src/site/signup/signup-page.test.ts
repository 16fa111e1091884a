/*
 * Drives the sign-up page with a replaced `fetch` and fresh markup for each test. A test puts a
 * reply into `answer`, submits a form, and then compares `sent` or the messages on the page.
 * `setTimeout` is mocked, so the time limit and the wait for a new code pass only through `tick`,
 * while `settle` lets promises run on. The tests of the code form first go through `signUp`, which
 * leaves the page waiting for a code.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { start } from './signup-page';

/**
 * The spaces around the address matter: the request carries them, and the page trims them for
 * display. There is no sign-in hint here, so a test that needs one sets it before `start`.
 */
const PAGE = `<section data-signup data-request-error="failed" data-network-error="unheard" data-code-sent="sent" data-confirmed-by-now="Sign in.">
  <p data-signup-loading></p><p data-signup-error tabindex="-1"></p><p data-signup-status></p>
  <form id="public-signup-form"><fieldset disabled><input name="email" value=" a@b.example "><input name="name" value="Ani">
    <button type="submit" data-busy="wait">Create</button></fieldset></form>
  <form id="public-signup-verify" hidden><fieldset disabled><h3 tabindex="-1"></h3><b data-signup-email></b><input name="otp">
    <button type="submit" data-busy="wait">Check</button>
    <button type="button" data-signup-resend data-busy="wait">Again</button></fieldset></form>
</section>`;

/**
 * Gets the signal, so that a reply can stay open until the time limit aborts it.
 */
type Answer = (signal: AbortSignal) => Response | Promise<Response>;

describe('signing up', () => {
  usePage();
  let answer: Answer;
  let sent: string[];
  beforeEach(() => {
    sent = [];
    sessionStorage.clear();
    // `setImmediate` stays real, because `settle` depends on it.
    mock.timers.enable({ apis: ['setTimeout'] });
    mock.method(globalThis, 'fetch', async (path: string, { body, signal }: RequestInit) => {
      // Noted before the answer is made, so a request that fails counts too.
      sent.push(`${path} ${body}`);
      return answer(signal as AbortSignal);
    });
    // Must come before `start`, as the page reads the language once, when it is constructed.
    document.documentElement.lang = 'zh-Hans';
    document.body.innerHTML = PAGE;
    start();
  });
  afterEach(() => {
    mock.timers.reset();
    mock.restoreAll();
  });

  const $ = <T extends HTMLElement = HTMLButtonElement>(selector: string) => document.querySelector<T>(selector)!;
  const resend = () => $('[data-signup-resend]');
  const said = () => ['error', 'status'].map(line => $(`[data-signup-${line}]`).textContent);
  /** Lets everything happen that waits for no timer. */
  const settle = () => new Promise(done => setImmediate(done));
  // Dispatches the event itself, which a disabled button does not prevent: the page's own check
  // has to stop a second press.
  const submit = (form: 'form' | 'verify') => {
    $(`#public-signup-${form}`).dispatchEvent(new Event('submit', { cancelable: true }));
    return settle();
  };
  // With an empty reply the page falls back to the address from the form. `sent` is emptied so
  // that later checks see only what follows.
  async function signUp(reply: object = {}) {
    answer = () => Response.json(reply);
    await submit('form');
    sent = [];
  }

  test('sends one request however often the button is pressed, and goes on to the code', async () => {
    let letGo = (_reply: Response) => {};
    answer = () =>
      new Promise(done => {
        letGo = done;
      });
    await submit('form');
    // The first request is still open, so its button is disabled and this press sends nothing.
    await submit('form');
    assert.deepEqual(sent, ['/auth/signup {"email":" a@b.example ","name":"Ani"}']);
    assert.equal($('#public-signup-form button').textContent, 'wait');
    letGo(Response.json({}));
    await settle();
    assert.equal($('[data-signup-email]').textContent, 'a@b.example');
    assert.equal($('#public-signup-form').hidden, true);
    assert.equal(document.activeElement, $('[name="otp"]'));
  });

  test('a new code can be asked for a minute after the last one, and at once when that failed', async () => {
    await signUp({ email: 'c@d.example' });
    // The second round shows that each new code starts the minute again: still disabled after 59
    // seconds, usable after 60.
    for (const _round of [1, 2]) {
      mock.timers.tick(59_000);
      assert.equal(resend().disabled, true);
      mock.timers.tick(1000);
      assert.equal(resend().disabled, false);
      resend().click();
      await settle();
      assert.deepEqual([sent.pop(), ...said()], ['/auth/request-otp {"email":"c@d.example"}', '', 'sent']);
    }
    mock.timers.tick(60_000);
    answer = () => Response.json({ error: {} }, { status: 500 });
    resend().click();
    await settle();
    // A failed request starts no wait, so the button is usable without a tick.
    assert.deepEqual([resend().disabled, ...said()], [false, 'failed', '']);
  });

  test('says what went wrong, and the form keeps its entries', async () => {
    // The 409 has to come first. Once a request went unheard, a refusal gets the hint joined to
    // its message, and the text would no longer be just "Taken."
    const cases: [answer: Answer, said: string][] = [
      [() => Response.json({ error: { message: 'Taken.' } }, { status: 409 }), 'Taken.'],
      [() => new Response('<html>', { status: 200 }), 'failed'],
      [() => Promise.reject(new TypeError('Failed to fetch')), 'unheard'],
      [signal => new Promise((_done, fail) => signal.addEventListener('abort', () => fail(signal.reason))), 'unheard'],
    ];
    for (const [reply, message] of cases) {
      answer = reply;
      await submit('form');
      // Reaches the page's limit of 20 seconds, which the last case needs to end at all.
      mock.timers.tick(20_000);
      await settle();
      assert.deepEqual(said(), [message, '']);
      assert.equal(document.activeElement, $('[data-signup-error]'));
      assert.equal($('#public-signup-form button').disabled, false);
    }
    assert.equal($<HTMLInputElement>('[name="name"]').value, 'Ani');
  });

  test('a code that is refused after a press without an answer may have been accepted by then', async () => {
    await signUp();
    $<HTMLInputElement>('[name="otp"]').value = '123456';
    const refuse = () => Response.json({ error: { message: 'Not valid.' } }, { status: 422 });
    answer = () => Promise.reject(new TypeError('Failed to fetch'));
    await submit('verify');
    answer = refuse;
    await submit('verify');
    assert.deepEqual(said(), ['Not valid. Sign in.', '']);
    // This code never went unanswered, so its refusal comes without the hint.
    $<HTMLInputElement>('[name="otp"]').value = '654321';
    await submit('verify');
    assert.deepEqual(said(), ['Not valid.', '']);
  });

  test('who loses the page while looking for the code reads how to go on', async () => {
    const hint = 'a@b.example: Sign in for a code.';
    // Replaces the markup but keeps `sessionStorage`, as when a phone reloads the tab.
    const load = () => {
      document.body.innerHTML = PAGE;
      $('[data-signup]').dataset['signInInstead'] = 'Sign in for a code.';
      start();
    };
    load();
    assert.deepEqual(said(), ['', '']);
    await signUp();
    load();
    assert.deepEqual([$('#public-signup-form').hidden, ...said()], [false, '', hint]);
    answer = () => Response.json({ error: { message: 'Taken.' } }, { status: 409 });
    await submit('form');
    // The remembered address counts as an earlier unheard sign-up, so even the first refusal
    // carries the hint.
    assert.deepEqual(said(), ['Taken. Sign in for a code.', '']);
    await signUp();
    mock.method(location, 'assign', () => {});
    answer = () => Response.json({});
    await submit('verify');
    // The accepted code removed the remembered address, so this load has nothing to tell.
    load();
    assert.deepEqual(said(), ['', ''], 'the code was right');
  });

  test('the program opens in the language of the page once the code was right', async () => {
    await signUp();
    const opened = mock.method(location, 'assign', () => {});
    $<HTMLInputElement>('[name="otp"]').value = ' 123456 ';
    // Status 200 but not JSON: that counts as a failure and must not open the program.
    answer = () => new Response('ok');
    await submit('verify');
    assert.equal(opened.mock.callCount(), 0);
    answer = () => Response.json({});
    await submit('verify');
    assert.equal(sent.pop(), '/auth/verify-email {"email":"a@b.example","otp":"123456"}');
    assert.deepEqual(opened.mock.calls[0]!.arguments, ['/app']);
    assert.equal(localStorage.getItem('zavpos_language'), 'zh-CN');
  });
});
