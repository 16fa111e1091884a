/*
 * Tests the ordering of rows at two levels: the pure merging of id lists, and a bound table driven
 * by pointer and key events. Since the tests need known positions, table gives each row a fixed
 * box and answers elementFromPoint from the same arithmetic. The helpers drag and press send
 * events to handles, and what reaches onReorder gathers in calls, which is emptied before each
 * test.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, raw } from '../../../shared/page/html';
import { bind } from './row-ordering';
import { mergeVisibleOrder } from './visible-order';

test('rows on screen change places among themselves only', () => {
  const cases: [visible: number[], merged: number[]][] = [
    [
      [4, 2],
      [1, 4, 3, 2, 5],
    ],
    [[], [1, 2, 3, 4, 5]],
    [
      [5, 4, 3, 2, 1],
      [5, 4, 3, 2, 1],
    ],
  ];
  // With 4 and 2 on screen, the places of 2 and 4 in the whole list are filled in the order given:
  // 2 gives way to 4, 4 to 2, and 1, 3 and 5 stay.
  for (const [visible, merged] of cases) assert.deepEqual(mergeVisibleOrder([1, 2, 3, 4, 5], visible), merged);
});

describe('putting rows in order', () => {
  usePage('<div id="list"></div>');
  // The drag code reads innerHeight as a global, both to keep the pointer inside the window and to
  // find its lower edge.
  before(() => Object.assign(globalThis, { innerHeight: 700 }));
  after(() => Reflect.deleteProperty(globalThis, 'innerHeight'));

  /** A table of rows 20 pixels high, from 100 downwards; ids from 1, each with its group. */
  function table(groups: string[]): HTMLElement {
    const list = document.getElementById('list')!;
    const rows = groups.map(
      (group, place) =>
        html`<tr data-item-order-id="${place + 1}" data-parent="${group}"><td><button data-item-drag="${place + 1}"></button></td></tr>`,
    );
    draw(list, html`<table><tbody>${raw(rows)}</tbody></table>`);
    const box = (top: number, height: number) =>
      ({ top, height, bottom: top + height, left: 0, right: 300 }) as DOMRect;
    list.getBoundingClientRect = () => box(0, 700);
    const all = [...list.querySelectorAll<HTMLElement>('tr')];
    all.forEach((row, place) => {
      row.getBoundingClientRect = () => box(100 + place * 20, 20);
    });
    // Must agree with the boxes above: y 145 gives floor(45 / 20) = 2, the third row, and y 20
    // gives a negative place, so null.
    document.elementFromPoint = (_x, y) => all[Math.floor((y - 100) / 20)] ?? null;
    for (const handle of handles()) {
      handle.setPointerCapture = () => undefined;
      handle.hasPointerCapture = () => false;
    }
    return list;
  }
  const handles = () => [...document.querySelectorAll<HTMLButtonElement>('[data-item-drag]')];
  const point = (name: string, id: number, clientY: number, clientX = 10) =>
    handles()[id - 1]!.dispatchEvent(
      new PointerEvent(name, { bubbles: true, pointerId: 1, isPrimary: true, clientX, clientY }),
    );
  const drag = (id: number, toY: number, toX?: number) => {
    // The middle of the row: id 1 is pressed at 110, id 2 at 130.
    point('pointerdown', id, 90 + id * 20, 10);
    point('pointermove', id, toY, toX);
    // Read before the pointer is lifted, because ending the drag clears the marks.
    const marked = document.querySelector('[class^="catalog-drop"]')?.className;
    point('pointerup', id, toY, toX);
    return marked;
  };
  const press = (id: number, key: string) =>
    handles()[id - 1]!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

  let calls: [ids: number[], moved: number][] = [];
  beforeEach(() => {
    calls = [];
  });
  const onReorder = (ids: number[], moved: number) => void calls.push([ids, moved]);

  test('a row lands before or after the one under the pointer, and beyond the ends at the ends', () => {
    // Row 3 reaches from 140 to 160, so 145 is before its middle and 155 after it. At 20 and 600
    // no row is under the pointer, and the first or last one is taken. Row 2 pulled from 130 to
    // 134 hasn't gone far enough to begin a drag, and x 500 is right of the list, which ends at
    // 300.
    const cases: [id: number, y: number, x: number, order: number[] | null, mark?: string][] = [
      [1, 145, 10, [2, 1, 3], 'catalog-drop-before'],
      [1, 155, 10, [2, 3, 1], 'catalog-drop-after'],
      [3, 20, 10, [3, 1, 2], 'catalog-drop-before'],
      [1, 600, 10, [2, 3, 1], 'catalog-drop-after'],
      [2, 134, 10, null],
      [2, 105, 500, null],
    ];
    for (const [id, y, x, order, mark] of cases) {
      calls = [];
      bind({ container: table(['', '', '']), onReorder });
      assert.equal(drag(id, y, x), mark, `${id} to ${y}`);
      assert.deepEqual(calls, order ? [[order, id]] : []);
      // Covers the dragged row's own class as well as the marks.
      assert.equal(document.querySelector('[class^="catalog-"]'), null);
    }
  });

  test('a trembling press, a cancelled drag and Escape move nothing', () => {
    bind({ container: table(['', '']), onReorder });
    // From 110 to 115 is 5 pixels, one short of a drag.
    drag(1, 115);
    point('pointerdown', 1, 110);
    point('pointermove', 1, 135);
    // The cancel ends the drag, so the pointerup after it finds none. Without it, 135 would land
    // row 1 after row 2.
    point('pointercancel', 1, 135);
    point('pointerup', 1, 135);
    point('pointerdown', 1, 110);
    point('pointermove', 1, 135);
    press(1, 'Escape');
    point('pointerup', 1, 135);
    assert.deepEqual(calls, []);
  });

  test('rows stay in their group, and a row that is alone there has no live handle', () => {
    bind({ container: table(['a', 'b', 'a', 'c']), onReorder, groupAttribute: 'parent' });
    assert.deepEqual(
      handles().map(({ disabled }) => disabled),
      [false, true, false, true],
    );
    // At 125 the pointer is over row 2, which is in group b, so there is neither a mark nor a
    // landing.
    assert.equal(drag(1, 125), undefined);
    assert.deepEqual(calls, []);
    // Row 1 is the first of its group, so the order comes out unchanged and isn't reported.
    press(1, 'ArrowUp');
    assert.deepEqual(calls, []);
    // Row 1 passes over row 2 and changes places with row 3; only the ids of group a are handed
    // on.
    press(1, 'ArrowDown');
    assert.deepEqual(calls, [[[3, 1], 1]]);
  });

  test('no second move begins while one is saved, and a list that is bound again answers once', async () => {
    let finish = () => {};
    const saving = new Promise<void>((_, reject) => {
      finish = () => reject(new Error('not saved'));
    });
    const container = table(['', '']);
    bind({ container, onReorder });
    // Binding again removes the listeners of the first binding, so the key reaches only the one
    // that waits for the save.
    bind({
      container,
      onReorder(ids, moved) {
        onReorder(ids, moved);
        return saving;
      },
    });
    press(2, 'ArrowUp');
    // The first press has already turned the handles off, before its save is awaited, so this one
    // finds no live handle.
    press(2, 'ArrowUp');
    assert.deepEqual(calls, [[[2, 1], 2]]);
    assert.ok(handles().every(({ disabled }) => disabled));
    finish();
    await saving.catch(() => undefined);
    // A turn of the timer lets the rest of the commit run, which turns the handles on again even
    // after a failed save.
    await new Promise(resolve => setTimeout(resolve));
    assert.ok(handles().every(({ disabled }) => !disabled));
  });
});
