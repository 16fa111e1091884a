/*
 * Drives the dialogs together with the exit confirmation and the watching of unsaved changes on a
 * small page, and checks when a dialog stays, closes or asks first. `act`, `press` and `type`
 * imitate a person, and the tests about taps also set places and times, since these decide whether
 * a tap counts. The `before` hook supplies the global `NalvoModalExit` from the real modules.
 * After each test the route is reset and the dialog closed by force; the address is not reset, so
 * tests that depend on it set their own first.
 */
import assert from 'node:assert/strict';
import { after, afterEach, before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw, html, raw } from '../../shared/page/html';
import { followFingers } from '../../shared/page/steady-list';
import { openDialogLayer } from '../../shared/screen/layer';
import { state } from '../state';
import {
  afterDialogs,
  closeModal,
  holdPageWithChanges,
  isHeldByChanges,
  leaveSheet,
  modal,
  noteOpening,
} from './dialogs';
import * as exitConfirmation from './exit-confirmation';
import * as unsavedChanges from './unsaved-changes';

/**
 * Gives null when nothing matches, although its type denies it; some tests compare the result with
 * null.
 */
const find = <Found extends Element = HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
const isShown = () => !!document.querySelector('.modal');

/** An event as a person causes it: scripts can't make trusted ones. */
function act(target: Element, type: string, settings: Record<string, unknown> = {}): void {
  // Details such as `button`, `detail` or `clientX` are no options of a plain `Event`, so they are
  // assigned to it afterwards.
  const event = Object.assign(new Event(type, { bubbles: true, cancelable: true }), settings);
  Object.defineProperty(event, 'isTrusted', { value: true });
  target.dispatchEvent(event);
}

/**
 * With two elements the press begins on one and the click lands on the other, as when the pointer
 * slips out of a field.
 */
function press(from: Element, to: Element = from): void {
  act(from, 'pointerdown', { isPrimary: true, button: 0 });
  act(to, 'click');
}

/**
 * Sends the key, then sets the value, then reports the input. Setting the value alone counts as no
 * change, as the first of the harmless cases below shows.
 */
function type(selector: string, value: string): void {
  const field = find<HTMLInputElement>(selector);
  act(field, 'keydown', { key: value });
  field.value = value;
  act(field, 'input');
}

describe('the dialog', () => {
  usePage('<div id="app-shell"><button id="opener"></button></div><div id="modal-root"></div>');
  const body = html`<form id="resource-form"><input name="name"><input name="find" data-modal-dirty-ignore></form>`;
  // Looked up anew at each use, because opening another dialog may replace the element.
  const backdrop = () => find('.modal-backdrop');

  before(() => {
    globalThis.NalvoModalExit = { ...unsavedChanges, ...exitConfirmation };
  });
  after(() => {
    globalThis.NalvoModalExit = undefined;
  });
  // The outlet requirement is lifted and `true` passed, so that no dialog is held back and carried
  // into the next test.
  afterEach(() => {
    state.route = 'dashboard';
    state.outletSelectionRequired = false;
    closeModal(true);
  });

  test('opens for what was pressed last, and never over another one', () => {
    // The later note makes the earlier one stale, so of two slow openings just the last may still
    // show its dialog.
    const [first, last] = [noteOpening(), noteOpening()];
    assert.deepEqual([first(), last()], [false, true]);
    modal({ title: 'Es Teh', body });
    assert.equal(last(), false);
    assert.equal(noteOpening()(), true, 'what is opened from a dialog takes its place');
  });

  test('takes the page below out of reach, as long as it is open', () => {
    const opener = find('#opener');
    opener.focus();
    modal({ title: 'Item', body });
    // Takes the place of the first dialog without a close in between. The focus must still return
    // to the opener, not to something in the dialog that was replaced.
    modal({ title: 'In its place', body });
    assert.ok(find('#app-shell').inert);
    closeModal();
    assert.deepEqual([find('#app-shell').inert, document.activeElement === opener], [false, true]);
  });

  test('a double-click on what opens it leaves it open', () => {
    modal({ title: 'Item', body });
    act(backdrop(), 'pointerdown', { isPrimary: true, button: 0 });
    // The `detail` of 2 marks the second click of a double-click, which lands on the backdrop that
    // has just appeared under the pointer.
    act(backdrop(), 'click', { detail: 2 });
    assert.ok(isShown());
  });

  test('a double-click on what brings its next, shorter page leaves it open', () => {
    modal({ title: 'Point activity', body });
    // The first click falls inside the dialog; once the shorter page is drawn, the same spot
    // belongs to the backdrop.
    act(find('.modal-head'), 'click', { detail: 1 });
    modal({ title: 'Point activity', body });
    act(backdrop(), 'pointerdown', { isPrimary: true, button: 0 });
    act(backdrop(), 'click', { detail: 2 });
    assert.ok(isShown());
  });

  test('a quick press elsewhere counts, also where the browser takes it for a double tap', () => {
    followFingers();
    const tap = (button: Element, clientX: number) => {
      act(button, 'pointerdown', { button: 0, clientX, clientY: 0 });
      act(button, 'click', { detail: 2 });
    };
    // The distance decides here, as each click claims to be a double one. From 900 to 910 is 10
    // pixels, so the second tap is ignored; from 910 to 20 is far enough to be a press of its own,
    // and the dialog closes.
    tap(find('#opener'), 900);
    state.route = 'pos';
    modal({ title: 'Item', body });
    find('.modal-close').focus();
    tap(find('.modal-close'), 910);
    assert.ok(isShown());
    assert.notEqual(document.activeElement, find('.modal-close'), 'the next Enter would press it');
    tap(find('.modal-close'), 20);
    assert.ok(!isShown());
  });

  test('a finger’s second tap does nothing either, though phones call it a first one', () => {
    followFingers();
    const tap = (button: Element) => {
      act(button, 'pointerdown', { button: 0, clientX: 0, clientY: 0, pointerType: 'touch' });
      // The click count stays at 1 here, so it alone can't tell the second tap from a first.
      act(button, 'click', { detail: 1 });
    };
    tap(find('#opener'));
    modal({ title: 'Item', body });
    tap(find('.modal-close'));
    assert.ok(isShown());
  });

  test('a tap counts that follows a quick scroll or what stopped one, or whose click comes when the next tap has begun', () => {
    followFingers();
    const send = (type: string, timeStamp: number) => {
      // Events within the same thousand of milliseconds share a finger: 2000 to 2250 are pointer
      // 2, 4000 to 4150 pointer 4.
      const pointerId = Math.floor(timeStamp / 1000);
      const finger = { button: 0, clientX: 0, clientY: 0, detail: 1, pointerId };
      const event = Object.assign(new Event(type, { bubbles: true }), finger);
      Object.defineProperty(event, 'timeStamp', { value: timeStamp });
      find('.modal-close').dispatchEvent(event);
    };
    // In the first row the press at 2000 became a scroll, so the tap at 2200 is no second tap. In
    // the second the click of 4050 arrives after the press of 4150, so its own time has to count,
    // not its arrival. In the third the press at 5000 ends without a click, as when it stops a
    // scroll.
    for (const steps of [
      ['pointerdown 1000', 'pointerdown 2000', 'pointercancel 2100', 'pointerdown 2200', 'click 2250'],
      ['pointerdown 3000', 'pointerdown 4000', 'pointerdown 4150', 'click 4050'],
      ['pointerdown 5000', 'pointerdown 5200', 'click 5250'],
    ]) {
      modal({ title: 'Item', body });
      for (const step of steps) {
        const [type, at] = step.split(' ');
        send(type!, Number(at));
      }
      assert.ok(!isShown());
    }
  });

  test('whoever goes on tapping quickly is heard soon', () => {
    followFingers();
    const tap = (timeStamp: number) => {
      for (const type of ['pointerdown', 'click']) {
        const finger = { button: 0, clientX: 0, clientY: 0, detail: 1, pointerId: timeStamp, pointerType: 'touch' };
        const event = Object.assign(new Event(type, { bubbles: true }), finger);
        // The time of an event is read-only and can't be assigned, so it is defined on the event
        // itself.
        Object.defineProperty(event, 'timeStamp', { value: timeStamp });
        (document.querySelector('.modal-close') ?? find('#opener')).dispatchEvent(event);
      }
    };
    tap(8000);
    modal({ title: 'Item', body });
    // The taps at 8200 and 8400 follow the one before by 200 milliseconds and are ignored; the one
    // at 8700 follows by 300 and closes the dialog. Ignored taps must not shut the person out for
    // good.
    const shown = [8200, 8400, 8700].map(at => {
      tap(at);
      return isShown();
    });
    assert.deepEqual(shown, [true, true, false]);
  });

  test('a press beside it closes it; one that slips out of it does not', () => {
    modal({ title: 'Item', body });
    press(find('[name="name"]'), backdrop());
    assert.ok(isShown());
    press(backdrop());
    assert.ok(!isShown());
  });

  test('locked dialogs, and every dialog on the register, close only through their own buttons', () => {
    modal({ title: 'Choose', body, locked: true });
    assert.equal(find('.modal-close'), null);
    press(backdrop());
    assert.ok(isShown());

    state.route = 'pos';
    // Replaces the locked dialog, which is still open. On the register the backdrop does nothing,
    // but the dialog keeps its × because it is not locked.
    modal({ title: 'Pay', body });
    press(backdrop());
    assert.ok(isShown());
    press(find('.modal-close'));
    assert.ok(!isShown());
  });

  test('what was typed is thrown away only after "Yes"', () => {
    modal({ title: 'Item', body });
    type('[name="name"]', 'T');
    find('[name="name"]').focus();
    press(backdrop());
    assert.ok(exitConfirmation.isOpen());
    press(find('[data-exit="no"]'));
    assert.ok(isShown());
    // After "No" the person can go on typing in the same field.
    assert.equal(document.activeElement, find('[name="name"]'));

    press(backdrop());
    press(find('[data-exit="yes"]'));
    assert.ok(!isShown());
    assert.equal(find('.backoffice-modal-exit-confirm'), null);
  });

  test('× and another address ask as well, and the page stays at its own until then', () => {
    location.hash = '#catalog';
    modal({ title: 'Item', body });
    type('[name="name"]', 'T');
    press(find('.modal-close'));
    assert.ok(isShown());
    press(find('[data-exit="no"]'));

    // The browser has changed the address by now, so `isHeldByChanges` has to put the old one back
    // while it asks. "Yes" then goes on to the address that was wanted.
    location.hash = '#dashboard';
    assert.ok(isHeldByChanges());
    assert.equal(location.hash, '#catalog');
    press(find('[data-exit="yes"]'));
    assert.deepEqual([isShown(), location.hash, isHeldByChanges()], [false, '#dashboard', false]);
  });

  test('nothing draws a sheet of settings anew over what was changed in it', async () => {
    draw(find('#modal-root'), html``);
    const main = document.createElement('main');
    main.id = 'main-content';
    document.body.append(main);
    draw(main, html`<form data-sheet-address="#classic/receipts"><input name="outlet"></form>`);
    unsavedChanges.watch(find('form'));
    let drawn = 0;
    const redraw = () => drawn++;
    // Nothing was typed yet, so the sheet is drawn at once and without a question.
    leaveSheet(redraw);
    assert.equal(drawn, 1);
    unsavedChanges.watch(find('form'));
    type('[name="outlet"]', 'K');
    leaveSheet(redraw);
    press(find('[data-exit="no"]'));
    assert.equal(drawn, 1);
    leaveSheet(redraw);
    press(find('[data-exit="yes"]'));
    assert.equal(drawn, 2);

    // A sheet that is being saved is neither redrawn nor asked about until `aria-busy` goes. If
    // the save failed, the changes remain and the count stays at 2; if it succeeded, the waiting
    // redraw runs and makes it 3. The failing pass has to come first for these counts to hold.
    for (const isSaved of [false, true]) {
      unsavedChanges.watch(find('form'));
      type('[name="outlet"]', `Kemang ${isSaved}`);
      find('form').setAttribute('aria-busy', 'true');
      leaveSheet(redraw);
      assert.equal(document.querySelector('[data-exit]'), null, 'what is being saved is not lost');
      if (isSaved) unsavedChanges.markClean(find('form'));
      find('form').removeAttribute('aria-busy');
      // Gives what reacts to the removed attribute a turn to run before the count is checked.
      await new Promise(resolve => setTimeout(resolve));
      assert.equal(drawn, isSaved ? 3 : 2);
    }
    main.remove();
  });

  test('one "Yes" is enough for all that was typed on a page', () => {
    location.hash = '#catalog';
    draw(find('#modal-root'), html``);
    const main = document.createElement('main');
    main.id = 'main-content';
    document.body.append(main);
    const sheet = (name: string) => html`<form data-sheet-address="#catalog"><input name="${name}"></form>`;
    draw(main, html`${raw(sheet('hours'))}${raw(sheet('title'))}`);
    for (const form of main.querySelectorAll('form')) unsavedChanges.watch(form);
    type('[name="title"]', 'T');
    const layer = openDialogLayer({ host: find('#modal-root'), tr: String, title: 'Labels', body, isForm: true });
    type('.layer [name="name"]', 'L');

    location.hash = '#dashboard';
    assert.ok(isHeldByChanges());
    press(find('[data-exit="no"]'));
    // Closing the layer asks about the layer alone: "Yes" removes it, while the address and the
    // title typed in the sheet below stay.
    press(find('[data-layer-close]'));
    press(find('[data-exit="yes"]'));
    assert.ok(!layer.root.isConnected);
    assert.equal(location.hash, '#catalog');

    // Now both sheets hold changes, and a single "Yes" has to release the two of them.
    type('[name="hours"]', 'H');
    location.hash = '#dashboard';
    assert.ok(isHeldByChanges());
    press(find('[data-exit="yes"]'));
    assert.deepEqual([location.hash, isHeldByChanges()], ['#dashboard', false]);
    main.remove();
  });

  test('the browser asks before the page goes with what was typed, but never at the register', () => {
    holdPageWithChanges();
    const isHeld = () => {
      // Has to be cancelable, since a prevented default is how the page tells the browser to ask.
      const event = new Event('beforeunload', { cancelable: true });
      dispatchEvent(event);
      return event.defaultPrevented;
    };
    modal({ title: 'Item', body });
    assert.ok(!isHeld());
    type('[name="name"]', 'T');
    assert.ok(isHeld());
    state.route = 'pos';
    assert.ok(!isHeld());
    state.route = 'dashboard';
    unsavedChanges.unwatchAll();
    assert.ok(!isHeld(), 'the program begins anew by itself');
  });

  const harmless = {
    'a value that the screen fills in': () => {
      find<HTMLInputElement>('[name="name"]').value = 'Es Teh';
    },
    'a field that the screen adds': async () => {
      find('form').append(Object.assign(document.createElement('input'), { name: 'price', value: '9000' }));
      // Lets a turn pass, so the added field can be noticed before the dialog is closed.
      await new Promise(resolve => setTimeout(resolve));
    },
    'text in a field that is no part of the record': () => type('[name="find"]', 'x'),
    'what was typed and then saved': () => {
      type('[name="name"]', 'T');
      // Gets the backdrop and not the form, so marking a surrounding element has to cover the form
      // inside it.
      unsavedChanges.markClean(backdrop());
    },
  };
  for (const [what, change] of Object.entries(harmless)) {
    test(`${what} is no change`, async () => {
      modal({ title: 'Item', body });
      await change();
      press(find('h2'));
      press(backdrop());
      // Had the change counted, the confirmation would have kept the dialog open.
      assert.ok(!isShown());
    });
  }

  test('the outlet chooser stays until an outlet is chosen', () => {
    state.outletSelectionRequired = true;
    modal({ title: 'Choose outlet', body, locked: true });
    closeModal();
    assert.ok(isShown());
    closeModal(true);
    assert.ok(!isShown());
  });

  test('what waits for dialogs runs once none is open, also when another one took the place', () => {
    const calls: string[] = [];
    modal({ title: 'Pay', body });
    // Records whether a dialog is still shown at the time of the call, which proves that the
    // callback runs after the closing and not during the swap.
    afterDialogs(() => calls.push(`open: ${isShown()}`));
    modal({ title: 'Print order', body });
    assert.deepEqual(calls, []);
    closeModal();
    assert.deepEqual(calls, ['open: false']);
  });

  test('titles are escaped', () => {
    modal({ title: '<b>Es</b>', subtitle: '"Teh"', body });
    // The text content equals the title letter by letter, so its tags were shown as text and did
    // not become elements.
    assert.equal(find('#app-modal-title').textContent, '<b>Es</b>');
    assert.equal(find('.modal-head p').textContent, '"Teh"');
  });
});
