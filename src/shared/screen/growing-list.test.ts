import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { growingList } from './growing-list';

usePage();

/** Sees the end of a list as soon as it looks. */
class Watcher {
  constructor(private readonly seen: (entries: { isIntersecting: boolean }[]) => void) {}
  observe() {
    setTimeout(() => this.seen([{ isIntersecting: true }]));
  }
  disconnect() {}
}

test('each row stands in the list once, whether less, as many or more than are drawn at once are in sight', async () => {
  // Has to come before `growingList`, which looks for the observer once, when it is called.
  Object.assign(globalThis, { IntersectionObserver: Watcher });
  for (const inSight of [1, 5, 6, 8, 40]) {
    document.body.innerHTML = '<ul></ul>';
    const list = document.querySelector('ul')!;
    const grow = growingList(
      () => list,
      (from, to) => {
        const part = document.createDocumentFragment();
        for (let row = from; row < to; row += 1)
          part.append(Object.assign(document.createElement('li'), { id: `${row}` }));
        return part;
      },
    );
    for (const count of [3, 6, 26]) {
      grow(count, inSight);
      // Outlasts the lull of 250 ms: with 26 rows and 1 in sight, 6 are drawn at once and the
      // other 20 only after it.
      await new Promise(done => setTimeout(done, 320));
      const rows = [...list.children].map(({ id }) => Number(id));
      assert.deepEqual(rows, [...rows.keys()], `${count} rows, ${inSight} in sight`);
    }
  }
});
