/*
 * Presses keys on a drawn main page and reads the outcome from the hash, the open dialogs and the
 * list that the help doubles fill. The press helper sends each keydown with a time of its own,
 * since onShortcut judges by timeStamp whether a letter came alone. The handler opens the register
 * only after a delay, so the tests for N tick mocked timers before they look at the hash.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { html } from '../../shared/page/html';
import { closeModal, modal } from '../dialogs/dialogs';
import { $ } from '../dom';
import { state } from '../state';
import { onShortcut } from './keyboard-shortcuts';

describe('a shortcut', () => {
  usePage(`${MAIN_PAGE}<div id="tutorial-root"></div><div id="help-root"></div>`);
  const explained: string[] = [];

  before(() => {
    // One double notes the control's id, the other the word centre, so the list tells which of the
    // two F1 led to.
    connectAllBut({
      framework: {
        showHelpPopover: ({ id }) => void explained.push(id),
        openHelpCenter: async () => void explained.push('centre'),
      },
    });
    addEventListener('keydown', onShortcut);
  });
  beforeEach(() => {
    drawMainPage();
    // Without a session N never opens the register, and then the cases that expect it to would
    // fail.
    state.boot = sessionOf();
    location.hash = '#orders';
  });
  after(() => {
    state.boot = null;
  });

  // Shared by all tests and only growing, because the handler keeps the time of the last key from
  // one test to the next.
  let time = 0;

  function press(key: string, on = '', keys: KeyboardEventInit = {}, pause = 1000): KeyboardEvent {
    const host = $('#main-content')!;
    // Replaces what the last press left. The event then goes to the element marked pressed, else
    // to the first one, else to the body.
    host.innerHTML = on;
    const target =
      host.querySelector<HTMLElement>('.pressed') ?? (host.firstElementChild as HTMLElement) ?? document.body;
    target.focus?.();
    const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true, ...keys });
    time += pause;
    // An event's timeStamp is read-only and tells the real time, so a property on the event itself
    // covers it.
    Object.defineProperty(event, 'timeStamp', { value: time });
    target.dispatchEvent(event);
    return event;
  }

  test('no key, as browsers tell of it when they fill in a form, is none', () => {
    // A plain Event has no key, so the handler must return before it calls toLowerCase on it.
    assert.doesNotThrow(() => onShortcut(new Event('keydown') as KeyboardEvent));
  });

  test('N opens the register, unless the letter or the work is meant for something else', t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    // In the contenteditable case the key comes from a child element, so looking at the target's
    // own tag wouldn't be enough.
    const cases: [where: string, opens: boolean, keys?: KeyboardEventInit][] = [
      ['<button>Refresh</button>', true],
      ['', true],
      ['<input>', false],
      ['<textarea></textarea>', false],
      ['<select><option>North</option></select>', false],
      ['<div contenteditable="true"><b class="pressed" tabindex="0">Note</b></div>', false],
      ['<button>Refresh</button>', false, { ctrlKey: true }],
      ['<button>Refresh</button>', false, { metaKey: true }],
      ['<button>Refresh</button><i id="pos-lock-screen"></i>', false],
    ];
    for (const [where, opens, keys] of cases) {
      location.hash = '#orders';
      press('n', where, keys);
      t.mock.timers.tick(100);
      assert.equal(location.hash, opens ? '#pos' : '#orders', `${where} ${JSON.stringify(keys)}`);
    }
    location.hash = '#orders';
    // Each comes 10 ms after the key before it, the first one counted from the last case above, so
    // none of the three is alone within the 100 ms limit.
    for (const letter of 'N1N') press(letter, '', {}, 10);
    t.mock.timers.tick(100);
    assert.equal(location.hash, '#orders', 'a scanner typed');
    modal({ title: 'New item', body: html`<input value="Typed work">` });
    // The default pause of 1000 ms makes this N a lone one, so it is the open dialog that holds it
    // back.
    press('N', '<button>Refresh</button>');
    t.mock.timers.tick(100);
    assert.equal(location.hash, '#orders');
  });

  test('Escape closes help first, then the dialog, but never a locked one', () => {
    modal({ title: 'Open', body: html`` });
    $('#help-root')!.innerHTML = '<div class="help-popover"></div>';
    const shown = () => [!!$('.help-popover'), !!$('#modal-root .modal')];
    press('Escape');
    assert.deepEqual(shown(), [false, true]);
    press('Escape');
    assert.deepEqual(shown(), [false, false]);
    modal({ title: 'Locked', body: html``, locked: true });
    press('Escape');
    assert.deepEqual(shown(), [false, true]);
    // Escape left the locked dialog open, so it is closed here before the next test.
    closeModal();
  });

  test('F1 explains the focused control, or opens the guide', () => {
    assert.ok(press('F1', '<button id="pay">Pay</button>').defaultPrevented);
    // A paragraph takes no focus, so there is no control to explain and the guide opens instead.
    press('F1', '<p>Text</p>');
    assert.deepEqual(explained, ['pay', 'centre']);
  });
});
