/*
 * Checks the supplied features by taking the native ones away, supplying replacements and
 * comparing behaviour. The prototypes are shared by the whole process, so each test saves the
 * native descriptor or function first and puts it back in `finally`, even when an assertion fails.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { supplyMissingFeatures, supplySignals } from './web-view-compat';

describe('an old web view', () => {
  usePage();

  test('gets what it lacks, with the results of a new one', () => {
    // The dot must be taken literally and `$&` must still insert the match, so the first entry
    // gives `a.-b.-c`.
    const use = () => [
      'a.b.c'.replaceAll('.', '$&-'),
      'a1b2'.replaceAll(/\d/g, ''),
      [1, 2, 3].at(-1),
      [1, 2, 3].at(5),
      'abc'.at(-3),
      [1, 2, 3].findLast(n => n < 3),
      [1, 2, 3].findLastIndex(n => n > 3),
      [3, 1, 2].toSorted(),
      [3, 1, 2].toReversed(),
      Object.hasOwn({ a: 1 }, 'a'),
      Object.hasOwn({}, 'toString'),
      new Uint8Array([1, 2]).at(-1),
    ];
    // Taken while the native methods are still there, so they set the standard.
    const expected = use();
    const lacking: [object, string[]][] = [
      [String.prototype, ['replaceAll', 'at']],
      [Array.prototype, ['at', 'findLast', 'findLastIndex', 'toSorted', 'toReversed']],
      [Object, ['hasOwn']],
      [Object.getPrototypeOf(Uint8Array.prototype), ['at']],
    ];
    // Whole descriptors are kept, so that restoring also brings back flags such as non-enumerable.
    const natives = lacking.map(([owner, names]) =>
      names.map(name => [owner, name, Object.getOwnPropertyDescriptor(owner, name)!] as const),
    );
    for (const [owner, name] of natives.flat()) Reflect.deleteProperty(owner, name);
    try {
      // Proves that the deletion worked; otherwise the comparison below could pass on native
      // methods.
      assert.throws(use);
      supplyMissingFeatures();
      assert.deepEqual(use(), expected);
    } finally {
      for (const [owner, name, native] of natives.flat()) Object.defineProperty(owner, name, native);
    }
  });

  test('sends a form as its button would', () => {
    const native = Object.getOwnPropertyDescriptor(HTMLFormElement.prototype, 'requestSubmit')!;
    Reflect.deleteProperty(HTMLFormElement.prototype, 'requestSubmit');
    document.body.innerHTML = '<form><input name="year" required></form>';
    const form = document.querySelector('form')!;
    let sent = 0;
    // Cancelling the event also keeps `requestSubmit` from going on to the real `submit()`.
    form.addEventListener('submit', event => {
      event.preventDefault();
      sent++;
    });
    try {
      supplyMissingFeatures();
      // The required field is empty, so validation fails before an event is sent.
      form.requestSubmit();
      assert.equal(sent, 0, 'the year is missing');
      form.querySelector('input')!.value = '2026';
      form.requestSubmit();
      assert.equal(sent, 1);
    } finally {
      Object.defineProperty(HTMLFormElement.prototype, 'requestSubmit', native);
    }
  });

  test('keeps hands off what is inert', () => {
    const native = Object.getOwnPropertyDescriptor(HTMLElement.prototype, 'inert')!;
    Reflect.deleteProperty(HTMLElement.prototype, 'inert');
    document.body.innerHTML = '<main><button>Pay</button></main><nav><button>Orders</button></nav>';
    const [pay, orders] = document.querySelectorAll('button');
    let presses = 0;
    // Listens on the way up, so a press stopped at the document during capture never counts.
    document.body.addEventListener('click', () => presses++);
    try {
      supplyMissingFeatures();
      pay!.focus();
      document.querySelector('main')!.inert = true;
      pay!.click();
      // Marking `main` inert took the focus from the button inside it, and the press was
      // swallowed.
      assert.deepEqual([presses, document.activeElement === pay], [0, false]);
      pay!.focus();
      assert.notEqual(document.activeElement, pay);
      // Outside `main`, so this press goes through.
      orders!.click();
      assert.equal(presses, 1);
      document.querySelector('main')!.inert = false;
      pay!.click();
      assert.equal(presses, 2);
    } finally {
      Object.defineProperty(HTMLElement.prototype, 'inert', native);
    }
  });
});

test('an old web view lets a listener go with its signal', () => {
  const native = EventTarget.prototype.addEventListener;
  // Imitates an old view: it passes on only `capture` and never reads `signal`, which is how
  // `supplySignals` recognises one.
  EventTarget.prototype.addEventListener = function (type, listener, options) {
    const capture = typeof options === 'object' ? !!options?.capture : options;
    native.call(this, type, listener, capture);
  };
  try {
    supplySignals();
    const [target, leave] = [new EventTarget(), new AbortController()];
    let heard = 0;
    // With `capture` set, removal works only if it is given the same phase.
    target.addEventListener('x', () => heard++, { signal: leave.signal, capture: true });
    target.dispatchEvent(new Event('x'));
    leave.abort();
    target.dispatchEvent(new Event('x'));
    // The signal has already been aborted, so this listener must not be added at all; the count
    // stays at 1 from the first event.
    target.addEventListener('x', () => heard++, { signal: leave.signal });
    target.dispatchEvent(new Event('x'));
    assert.equal(heard, 1);
  } finally {
    EventTarget.prototype.addEventListener = native;
  }
});
