import assert from 'node:assert/strict';
import { test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { typeOverlappingDigits } from './overlapping-digits';

usePage('<button>1</button><button>5</button><button>Pay</button><button data-keyboard-key="7">7</button>');

test('digits of fingers that overlap are typed once, in their order; nothing else is pressed', () => {
  typeOverlappingDigits();
  const typed: string[] = [];
  const keys = [...document.querySelectorAll('button')];
  for (const key of keys) key.addEventListener('click', () => typed.push(key.textContent));
  const touch = (type: string, pointerId: number, isPrimary = false) =>
    keys[pointerId]!.dispatchEvent(Object.assign(new Event(type, { bubbles: true }), { pointerId, isPrimary }));
  const steps = [
    'first 0, down 1, up 1, up 0; first 0, up 0; first 2, down 1, up 2, up 1; first 0, cancel 0; first 1, up 1',
    // Two fingers that zoom, and the built-in keyboard.
    'first 0, down 1, cancel 0, cancel 1; first 3, down 3, up 3',
  ];
  for (const step of steps.join('; ').split(/[,;] /)) {
    const [type, finger] = step.split(' ');
    touch(`pointer${type === 'first' ? 'down' : type}`, Number(finger), type === 'first');
  }
  assert.deepEqual(typed, ['1', '5', '5'], 'the browser itself makes a click of a tap that comes alone');
});
