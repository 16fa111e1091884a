/*
 * Runs the splash in a drawn page and reads its lines as a person would see them. Each start puts
 * fresh markup in the page, and the tests then drive it through stage, fail and finish, through
 * its slow timer or through error events. The last test checks the environment line alone, without
 * a page.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { type AppStartup, environmentLine, startSplash } from './app-startup';

const SPLASH = `<section id="session-startup" aria-busy="true">
  <h1 data-startup-title></h1><p data-startup-status></p><p data-startup-detail hidden></p>
  <p data-startup-environment hidden></p><button data-startup-retry hidden></button>
</section>`;

describe('the start-up splash', () => {
  usePage();
  let startup: AppStartup | undefined;
  const splash = () => document.getElementById('session-startup')!;
  // Null stands for a hidden line, which keeps it apart from a visible line that is empty.
  const text = (part: string) => {
    const line = splash().querySelector<HTMLElement>(`[data-startup-${part}]`)!;
    return line.hidden ? null : line.textContent;
  };
  // Finishing the splash before clears its twelve-second timer. The language has to be stored
  // before startSplash, which reads it once.
  const start = (language?: string) => {
    startup?.finish();
    localStorage.clear();
    if (language) localStorage.setItem('zavpos_language', language);
    document.body.innerHTML = SPLASH;
    startup = startSplash()!;
    return startup;
  };
  afterEach(() => startup?.finish());

  test('speaks the stored language, else English', () => {
    start();
    assert.equal(text('title'), 'Loading Kuvo POS…');
    const chinese = start('zh-CN');
    assert.equal(text('title'), '正在加载 Kuvo POS…');
    chinese.stage('server');
    assert.equal(text('status'), '正在向 Kuvo POS 验证您的登录状态…');
    // Neither the language nor the stage is known here: the texts fall back to English and the
    // status keeps its first message.
    start('fr').stage('nothing');
    assert.equal(text('status'), 'Checking your session securely.');
  });

  test('offers to try again after twelve seconds, and keeps saying what it does', () => {
    // The timer is replaced only while the splash starts; its callback is then run by hand instead
    // of after twelve seconds.
    const timers = mock.method(globalThis, 'setTimeout', () => 0 as never).mock;
    const startup = start();
    timers.restore();
    const [slowNotice, delay] = timers.calls[0]!.arguments;
    assert.equal(delay, 12_000);
    assert.equal(text('retry'), null);
    slowNotice!();
    assert.match(text('status')!, /longer than usual/);
    assert.equal(text('retry'), 'Try again');
    // Once the retry button shows, a stage goes to the detail line and the slow notice stays in
    // the status.
    startup.stage('device');
    assert.match(text('status')!, /longer than usual/);
    assert.equal(text('detail'), 'Connecting to this Android register…');
  });

  test('names the script that did not load, and stays; a picture is no reason to stop', () => {
    const startup = start();
    const failToLoad = (tag: 'img' | 'script') => {
      const element = document.createElement(tag);
      document.body.append(element);
      element.src = 'http://localhost/app.js?v=12#x';
      // This event doesn't bubble and has no message, so the splash hears of it on the way down
      // and judges it by the tag.
      element.dispatchEvent(new Event('error'));
    };
    failToLoad('img');
    assert.equal(text('retry'), null);
    failToLoad('script');
    startup.stage('server');
    // After a failure, finish leaves the splash visible and stage changes nothing.
    startup.finish();
    assert.equal(text('detail'), 'Could not load app.js');
    assert.equal(splash().hidden, false);
  });

  test('a failure after the end does not bring it back', () => {
    const startup = start();
    startup.finish();
    startup.fail('Too late');
    startup.stage('server');
    assert.equal(splash().hidden, true);
    assert.equal(splash().getAttribute('aria-busy'), 'false');
    assert.equal(text('detail'), null);
  });
});

test('the environment line holds what the browser tells', () => {
  // The app's version ends at the first space, so the trailing x is left out.
  const tablet = 'Mozilla/5.0 (Linux; Android 10; Tab) Chrome/84.0.4147.111 Safari/537.36 KuvoPOSBridge/2.4.1 x';
  assert.equal(environmentLine(tablet), 'Kuvo POS 2.4.1 · Android 10 · WebView 84.0.4147.111');
  assert.equal(environmentLine('Mozilla/5.0 (X11) Firefox/140.0'), '');
});
