/*
 * Runs the full-screen controls against a fake browser and checks that button title and checkbox
 * agree. Stubs on the document stand in for the browser's full-screen API, so a request sets the
 * element and fires the change event. The same page then loses permission, to follow the refusal
 * through to the toast.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { $ } from '../dom';
import { bindPosFullscreenControls, followFullscreen, togglePosFullscreen } from './pos-fullscreen';

const CONTROLS = `<div id="toast-stack"></div>
  <button data-action="toggle-fullscreen"></button><input type="checkbox" data-pos-fullscreen-toggle>`;

describe('full screen', () => {
  usePage(CONTROLS);
  beforeEach(() => connectAllBut({}));

  /** What a browser has of it. */
  function browser(allowed: boolean): void {
    // The properties stay configurable and writable because browser() runs twice on the same
    // document.
    const set = (name: string, value: unknown) =>
      Object.defineProperty(document, name, { value, configurable: true, writable: true });
    const change = (element: Element | null) => async () => {
      set('fullscreenElement', element);
      document.dispatchEvent(new Event('fullscreenchange'));
    };
    set('fullscreenEnabled', allowed);
    set('fullscreenElement', null);
    set('exitFullscreen', change(null));
    Object.assign(document.documentElement, { requestFullscreen: change(document.documentElement) });
  }
  const controls = () => [$('button[data-action]')!.title, $<HTMLInputElement>('input')!.checked];

  test('every control says how it is, however it came to be', async () => {
    browser(true);
    followFullscreen();
    bindPosFullscreenControls();
    assert.deepEqual(controls(), ['Enter full screen', false]);
    await togglePosFullscreen();
    assert.deepEqual(controls(), ['Exit full screen', true]);
    // This bypasses the module's own toggle, so only the listener from followFullscreen can
    // correct the controls.
    await document.exitFullscreen();
    assert.deepEqual(controls(), ['Enter full screen', false]);

    browser(false);
    const checkbox = $<HTMLInputElement>('input')!;
    checkbox.checked = true;
    checkbox.dispatchEvent(new Event('change'));
    // The change handler is asynchronous and dispatchEvent doesn't wait for it; this turn lets the
    // refusal reach the checkbox and the toast.
    await new Promise(setImmediate);
    assert.deepEqual(controls(), ['Enter full screen', false]);
    assert.deepEqual(toasts(), ['Full screen is not available in this browser.']);
  });
});
