/*
 * Plays short scripts of finger steps on four keys and compares what the keys' click listeners
 * typed. `touch` turns each step into a pointer event or a browser's click, so a digit may come
 * from such a click or from the one that `typeOverlappingDigits` makes.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { typeOverlappingDigits } from './overlapping-digits';

describe('digits of fingers that overlap', () => {
  usePage('<button>1</button><button>5</button><button>Pay</button><button data-keyboard-key="7">7</button>');
  const keys = () => [...document.querySelectorAll('button')];
  let typed = '';

  beforeEach(() => {
    // Empty before the first test alone: listeners added once more would type each digit twice.
    if (!typed) {
      typeOverlappingDigits();
      for (const key of keys()) key.addEventListener('click', () => (typed += key.textContent));
    }
    typed = ' ';
  });

  /** What fingers do on these keys, and the clicks that the browser makes of it. */
  function touch(steps: string): void {
    for (const step of steps.split(/[,;] /)) {
      const [type, place] = step.split(' ');
      const pointerId = Number(place);
      // A `detail` of 1 marks a browser's click; those made by `click()` have 0 and aren't held
      // back.
      const event =
        type === 'click'
          ? new MouseEvent(type, { bubbles: true, detail: 1 })
          : Object.assign(new Event(`pointer${type === 'first' ? 'down' : type}`, { bubbles: true }), {
              pointerId,
              isPrimary: type === 'first',
            });
      keys()[pointerId]!.dispatchEvent(event);
    }
  }

  // In the first case finger 1 lifts first, which types 1 and then 5; finger 0 finds nothing left.
  // In the last, the late `click 1` is dropped, since the tap it belongs to has typed already.
  const cases = [
    ['are typed in the order in which they landed', 'first 0, down 1, up 1, up 0', ' 15'],
    ['leave a tap that comes alone to the browser', 'first 0, up 0, click 0; first 0, up 0, click 0', ' 11'],
    ['press nothing but digits', 'first 2, down 1, up 2, up 1', ' 5'],
    ['type nothing while two fingers zoom', 'first 0, down 1, cancel 0, cancel 1', ' '],
    ['are left to the built-in keyboard on its keys', 'first 3, down 3, up 3', ' '],
    [
      'come once, also where the browser makes clicks of them, early or late',
      'first 0, down 1, up 0, click 0, up 1, click 1; first 0, click 1, up 0, click 0; first 1, up 1, click 1',
      ' 1515',
    ],
  ] as const;
  for (const [name, steps, expected] of cases)
    test(name, () => {
      touch(steps);
      assert.equal(typed, expected);
    });
});
