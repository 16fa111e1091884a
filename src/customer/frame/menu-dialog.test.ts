/*
 * Checks how dialogs answer a double tap and a phone's Back. The second suite puts a fake
 * CloseWatcher on the global object and reads from its list which watchers are still open.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { html } from '../../shared/page/html';
import { closeModal, isDialogOpen, modal } from './menu-dialog';

describe('a dialog', () => {
  usePage('<div id="guest-modal"></div>');

  test('the second tap on what opens a dialog presses nothing in it', () => {
    // In a browser, detail counts the clicks in a row, so 2 is the second tap of a pair.
    const tap = (detail: number) =>
      document.querySelector('[data-dialog-close]')!.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
    modal(html`<h2>Your tray</h2>`);
    tap(2);
    assert.ok(isDialogOpen());
    tap(1);
    assert.ok(!isDialogOpen());
  });
});

describe('a phone’s Back', () => {
  usePage('<div id="guest-modal"></div>');
  /** Those that hear it: the browser asks the newest. */
  const open: Watcher[] = [];
  class Watcher {
    onclose = () => {};
    constructor() {
      open.push(this);
    }
    destroy() {
      // For a watcher already popped, indexOf gives -1, and splice would then remove the newest of
      // the others.
      if (open.includes(this)) open.splice(open.indexOf(this), 1);
    }
  }
  before(() => Object.assign(globalThis, { CloseWatcher: Watcher }));
  after(() => Reflect.deleteProperty(globalThis, 'CloseWatcher'));

  test('closes the dialog, and leaves the page only when there is none', () => {
    modal(html`<h2>Tea</h2>`);
    modal(html`<h2>Your tray</h2>`);
    // Two dialogs in a row share one watcher, so popping it leaves the list empty.
    open.pop()!.onclose();
    assert.deepEqual([isDialogOpen(), open.length], [false, 0]);
    modal(html`<h2>Tea</h2>`);
    closeModal();
    assert.equal(open.length, 0);
  });
});
