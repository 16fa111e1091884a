/*
 * Checks where the focus is once a page was emptied and drawn anew, and which key events get
 * through to it. For the focus, `redrawn` goes to a control, so that `keepPlace` notes its place,
 * takes the control away, lets something happen meanwhile, and draws again. The tests of keys
 * dispatch events themselves and look at what was heard or prevented.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { keepPlace, leaveKeysToWords, pressOnce } from './focus';
import { draw, html, type Markup, raw } from './html';

describe('whoever works with the keyboard', () => {
  usePage('<main tabindex="-1"></main><input id="elsewhere">');
  let page: HTMLElement;
  beforeEach(() => {
    location.hash = '#items';
    // A new element for each test leaves the focusin listener of the one before behind.
    page?.remove();
    page = document.createElement('main');
    page.tabIndex = -1;
    document.body.prepend(page);
    keepPlace(page, () => true);
  });

  const focused = () => document.activeElement!.id || document.activeElement!.localName;
  /** Draws the page, goes to the control with the id "at", draws it anew, and tells who has the focus then. */
  async function redrawn(before: Markup, after: Markup, meanwhile?: () => void): Promise<string> {
    draw(page, before);
    page.querySelector<HTMLElement>('#at, .at')!.focus();
    // Takes the focused control off the page: as long as it is connected, `keepPlace` moves
    // nothing.
    draw(page, html``);
    meanwhile?.();
    // A mutation observer is called in a microtask, so the focus may be read only after a turn of
    // the event loop.
    await new Promise(setImmediate);
    draw(page, after);
    await new Promise(setImmediate);
    return (document.activeElement as HTMLElement).title || focused();
  }

  const item = (id: number, name: string, at = false) =>
    html`<tr data-row="${id}"><td><button class="${at && 'at'}" data-edit="${id}" aria-label="Edit: ${name}" title="${name}">${name}</button>
      <button data-edit="${id}" title="edit ${id}">Edit</button><button data-action="delete" title="delete ${id}">Delete</button></td></tr>`;
  const table = (...rows: Markup[]) => html`<table>${raw(rows)}</table>`;

  test('goes on at the same record, whatever it is called by now and wherever it stands', async () => {
    const items = table(item(1, 'Teh'), item(2, 'Kopi', true));
    // In row 2 both the name and the Edit button have `data-edit="2"`: two are counted, and the
    // first of two is found again, though its name and row have moved on.
    assert.equal(await redrawn(items, table(item(2, 'Kopi susu'), item(1, 'Teh'))), 'Kopi susu');
    // Without row 2 none is found where there were two, so the focus stays on the body.
    assert.equal(await redrawn(items, table(item(1, 'Teh'))), 'body');
  });

  test('never lands on what only looks alike, and nobody is taken from where they are', async () => {
    const button = (words: string, title = words) =>
      html`<button class="at" data-remove title="${title}">${words}</button>`;
    const cases: [expected: string, before: Markup, after: Markup, meanwhile?: () => void][] = [
      ['saved', button('Save'), button('Save', 'saved')],
      ['body', button('Pause'), button('Resume')],
      ['body', html`${raw([button('Remove'), button('Remove')])}`, button('Remove')],
      ['body', html`<input class="at">`, html`<input class="at">`],
      ['body', button('Save'), button('Save'), () => location.replace('#members')],
      ['body', button('Save'), button('Save'), () => document.dispatchEvent(new Event('pointerdown'))],
      ['elsewhere', button('Save'), button('Save'), () => document.getElementById('elsewhere')!.focus()],
    ];
    for (const [expected, before, after, meanwhile] of cases) {
      // The place is tied to the hash at the time of the focus, and one of the cases changes it.
      location.hash = '#items';
      assert.equal(await redrawn(before, after, meanwhile), expected, before);
    }
  });

  test('takes a Chinese word, or drops it, without pressing anything of the page', () => {
    leaveKeysToWords();
    const heard: string[] = [];
    addEventListener('keydown', ({ key }) => heard.push(key));
    const press = (key: string, word: object) =>
      page.dispatchEvent(Object.assign(new KeyboardEvent('keydown', { key, bubbles: true }), word));
    press('Enter', { keyCode: 229 });
    press('Escape', { keyCode: 229 });
    // The key code decides here, not `isComposing`: 13 gets through, where 229 was stopped.
    press('Enter', { keyCode: 13, isComposing: true });
    assert.deepEqual(heard, ['Enter']);
  });

  test('presses nothing else with a key that is still held', () => {
    pressOnce();
    draw(page, html`<button></button><button></button>`);
    const [one, other] = page.querySelectorAll('button');
    const enter = (button: Element, repeat: boolean) =>
      button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', repeat, bubbles: true, cancelable: true }));
    // `dispatchEvent` gives false for what was prevented. That is the third alone: Enter is held
    // since the first button and repeats on the other. The fourth is a new press there, so the
    // fifth may repeat.
    assert.deepEqual(
      [enter(one!, false), enter(one!, true), enter(other!, true), enter(other!, false), enter(other!, true)],
      [true, true, false, true, true],
    );
  });
});
