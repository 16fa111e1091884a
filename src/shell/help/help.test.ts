/*
 * Plays pointer, key and click events on a small page and checks what help does with them. The
 * framework is a double that only notes what it was asked to explain, so the tests put popovers
 * into the page by hand. Timers are mocked, and delays pass only when a test ticks them. The
 * listeners are attached once for the whole suite, while the tests share the page and the state
 * and run in order.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { $ } from '../dom';
import { state } from '../state';
import { applyHelpPreferences, loadHelpPreferences, saveHelpPreferences } from './help-preferences';
import { closeHelpSurface, startHelpInspector } from './help-surfaces';
import { compactText, helpControl } from './help-targets';
import { watchForHelp } from './help-wiring';

describe('help', () => {
  usePage(`<main>
      <button id="pay"><i>Pay</i></button><button disabled><i id="off">Off</i></button>
      <p id="text">Text</p><div data-sales-metric-help><button id="figure">12</button></div>
      <button id="zav-guide-button">Guide</button>
    </main>
    <div id="tutorial-root"></div><div id="help-root"></div>`);
  const explained: string[] = [];
  let paid = 0;

  before(() => {
    mock.timers.enable({ apis: ['setTimeout'] });
    connectAllBut({
      framework: {
        // An exclamation mark stands for the forced display that follows a press in explain mode;
        // a plain id came from hovering or focus.
        showHelpPopover: ({ id }, force = false) => void explained.push(force ? `${id}!` : id),
        positionHelpPopover: () => undefined,
        openHelpCenter: async () => void explained.push('centre'),
      },
    });
    watchForHelp();
    $('#pay')!.addEventListener('click', () => paid++);
  });
  beforeEach(() => {
    // Emptied in place, because the double goes on pushing into this same array.
    explained.length = 0;
    state.boot = sessionOf();
  });
  after(() => {
    mock.timers.reset();
    state.boot = null;
    applyHelpPreferences();
  });

  // A plain event is given the pointer fields that the listeners read. Without a third argument,
  // the pointer leaves for nowhere.
  const point = (type: string, at: Element, to?: Element, pointerType = 'mouse') =>
    at.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { pointerType, relatedTarget: to ?? null }));
  const open = (markup: string) => {
    $('#help-root')!.innerHTML = markup;
  };

  test('explains controls, but not what is off, plain text or figures with help of their own', () => {
    // The disabled button doesn't count as a control, so the search from inside it finds none. The
    // figure's button is found, but then dropped for the wrapper that has help of its own.
    const found = ['#pay i', '#off', '#text', '#figure'].map(selector => helpControl($(selector))?.id);
    assert.deepEqual(found, ['pay', undefined, undefined, undefined]);
    assert.deepEqual(
      [compactText('  Pay \n now '), compactText(' '), compactText('x'.repeat(101)).length],
      ['Pay now', 'Control', 100],
    );
  });

  test('comes when a pointer stays, not for a finger, and stays while the pointer is on it', () => {
    point('pointerover', $('#pay i')!, undefined, 'touch');
    mock.timers.tick(1000);
    point('pointerover', $('#pay i')!);
    // The opening delay is 420 ms: nothing may show after 419, and one more brings it.
    mock.timers.tick(419);
    assert.deepEqual(explained, []);
    mock.timers.tick(1);
    assert.deepEqual(explained, ['pay']);

    open('<div class="help-popover"><b>Why</b></div>');
    // On its way into the help root the pointer starts no closing timer, so even 1000 ms leave the
    // popover open. Leaving for nowhere closes it after 220.
    point('pointerout', $('#pay')!, $('#help-root b')!);
    mock.timers.tick(1000);
    assert.ok($('.help-popover'));
    point('pointerout', $('#pay')!);
    mock.timers.tick(220);
    assert.equal($('.help-popover'), null);
    // The bare attribute reads as an empty text, not as undefined, and that is enough to keep the
    // popover open.
    open('<div class="help-popover" data-pinned></div>');
    point('pointerout', $('#pay')!);
    mock.timers.tick(1000);
    assert.ok($('.help-popover'));
    open('');
  });

  test('explains a control instead of using it, once, when somebody asks what the controls do', () => {
    startHelpInspector();
    // Some controls act before the click.
    $('#pay')!.addEventListener('pointerdown', () => paid++, { once: true });
    point('pointerdown', $('#pay i')!);
    $('#pay i')!.click();
    // The explanation is shown from a timer after the click, so the clock has to be ticked even
    // for no delay.
    mock.timers.tick(0);
    assert.deepEqual([paid, explained, state.helpInspect], [0, ['pay!'], false]);
    point('pointerdown', $('#pay')!);
    paid = 0;
    $('#pay')!.click();
    assert.equal(paid, 1);
  });

  test('Escape closes an explanation before a dialog hears of it', () => {
    let heard = 0;
    const hear = () => heard++;
    $('#pay')!.addEventListener('keydown', hear);
    const pressEscape = () => $('#pay')!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    open('<div class="help-popover"></div>');
    // The first Escape finds a popover, closes it and is stopped at the window. The second finds
    // nothing to close and gets through to the button.
    pressEscape();
    assert.deepEqual([heard, !!$('.help-popover')], [0, false]);
    pressEscape();
    assert.equal(heard, 1);
    $('#pay')!.removeEventListener('keydown', hear);
  });

  test('closes from the top', () => {
    state.helpInspect = true;
    open('<div class="help-center-backdrop"></div><div class="help-popover"></div>');
    $('#tutorial-root')!.innerHTML = '<p>Tour</p>';
    const left = () => [state.helpInspect, !!$('.help-popover'), !!$('.help-center-backdrop'), !!$('#tutorial-root p')];
    // Each step holds the answer of the call, then what is still open. Explain mode goes first,
    // then the popover, the centre and the tour; the fifth call finds nothing and answers false.
    const steps = Array.from({ length: 5 }, () => [closeHelpSurface(), ...left()]);
    assert.deepEqual(steps, [
      [true, false, true, true, true],
      [true, false, false, true, true],
      [true, false, false, false, true],
      [true, false, false, false, false],
      [false, false, false, false, false],
    ]);
  });

  test('is each person’s own choice', async t => {
    const record = { help_mode: 'new', dismissed_tips: ['pos:pay'] };
    const sent = answerRequests(t as TestContext, {
      'GET /api/tutorial': () => ({ data: record }),
      'PUT /api/tutorial': { data: { help_mode: 'sometimes' } },
    });
    const loading = loadHelpPreferences();
    // Another person signs in while the first answer is on its way. It belongs to the earlier user
    // id, so it is dropped and the mode stays off.
    state.boot = sessionOf({ user: { id: 4 } });
    await loading;
    assert.equal(state.helpMode, 'off');
    await loadHelpPreferences();
    assert.deepEqual([state.helpMode, [...state.dismissedTips]], ['new', ['pos:pay']]);
    // Called without a change, it sends the current mode and tips, which equal the record just
    // loaded. The answer's unknown mode "sometimes" then counts as off, and its missing tips as
    // none.
    await saveHelpPreferences();
    assert.deepEqual([sent.at(-1)!.body, state.helpMode, state.dismissedTips.size], [record, 'off', 0]);
  });
});
