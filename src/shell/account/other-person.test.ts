/*
 * Fires hand-made storage events at the watcher and checks when its dialog opens. The callback
 * counts restarts, so the test can tell an open dialog from a page that has really begun again.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { state } from '../state';
import { watchForOtherPerson } from './other-person';

describe('a tab that was left open', () => {
  usePage();
  test('starts anew once another person has signed in beside it', () => {
    let starts = 0;
    watchForOtherPerson(() => (starts += 1));
    state.boot = sessionOf({ user: { id: 3 } });
    const stored = (key: string, newValue: string | null) =>
      dispatchEvent(Object.assign(new Event('storage'), { key, newValue }));
    const dialog = () => document.querySelector('[role="alertdialog"]');
    // Neither the same id nor null, which a removed entry gives, counts as another person.
    for (const same of ['3', null]) stored('nalvo.pos.authenticated-user.v1', same);
    stored('another key', '4');
    assert.equal(dialog(), null);
    stored('nalvo.pos.authenticated-user.v1', '4');
    // The first stranger has been announced already, so 5 adds no second dialog.
    stored('nalvo.pos.authenticated-user.v1', '5');
    assert.equal(document.querySelectorAll('[role="alertdialog"]').length, 1);
    dialog()!.querySelector('button')!.click();
    assert.deepEqual([starts, dialog()], [1, null]);
  });
});
