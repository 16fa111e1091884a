/*
 * Drives the opening form on a test page with a recorded `api`, to check which requests go out, in
 * what order and with what body. The forms come from `form`, which mounts one and hands back its
 * fields, its button and the lists of what was sent and opened. The tests fill in fields through
 * bubbling events, click, and wait with `until` because the opening runs asynchronously. They
 * cover the rule that enables the button, a pause that fails, and a second try after a failure.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { until } from '../../../tools/testing/until';
import { mount } from './incomplete-launch';

describe('opening before the history has come over', () => {
  usePage();
  const offer = {
    status: 'available',
    pause_required: true,
    companies: [{ id: 1, name: 'Senja' }],
    users: [{ id: 7, company_id: 1, name: 'Lestari', phone: '0812' }],
  };
  /** Mounts the form; `refuse` names the request that fails, `isPaused` what became of the pause all the same. */
  const form = (refuse = '', isPaused = false) => {
    const host = document.body.appendChild(document.createElement('div'));
    const sent: [path: string, body: Record<string, unknown>][] = [];
    const opened: unknown[] = [];
    mount(host, {
      id: 'mig-1',
      data: offer,
      onOpened: reply => opened.push(reply),
      onError: () => {},
      // Once the pause counts as made, the offer read anew no longer asks for it. That is how the
      // form finds out that a failed reply hid a pause that went through.
      readOffer: async () => ({ ...offer, pause_required: !isPaused }),
      api: async (url, { body }) => {
        const path = url.split('/').at(-1)!;
        // Recorded before the refusal, so that a request that fails is counted as well.
        sent.push([path, JSON.parse(body)]);
        if (path === refuse) throw Object.assign(new Error('Not now.'), { status: 503 });
        return path;
      },
    });
    const field = <Field extends HTMLElement>(name: string) => host.querySelector<Field>(`[data-launch="${name}"]`)!;
    const set = (element: HTMLElement, values: object) => {
      // The form listens on its host, not on the fields, so the event has to bubble.
      Object.assign(element, values).dispatchEvent(new Event('input', { bubbles: true }));
    };
    return {
      field,
      set,
      sent,
      opened,
      button: field<HTMLButtonElement>('open'),
      select: host.querySelector('select')!,
    };
  };

  test('it takes an acceptance, a reason and an administrator', async () => {
    const { field, set, button, select, sent, opened } = form();
    set(field('accept'), { checked: true });
    // Trimmed, this is four characters long, one short of the least that is accepted.
    set(field('reason'), { value: ' 1234 ' });
    set(select, { value: '7' });
    assert.equal(button.disabled, true);
    set(field('reason'), { value: 'Doors open at six' });
    assert.equal(button.disabled, false);
    set(select, { value: '' });
    assert.equal(button.disabled, true);
    set(field('separately'), { checked: true });
    assert.deepEqual([button.disabled, select.disabled], [false, true]);
    set(field('separately'), { checked: false });
    set(select, { value: '7' });
    button.click();
    // The first click has disabled the button by now, so this one must not add a request to the
    // two expected below.
    button.click();
    await until(() => opened.length);
    assert.deepEqual(
      sent.map(([path]) => path),
      ['pause', 'open-incomplete'],
    );
    const { administrators, confirmation } = sent[1]![1];
    assert.deepEqual([administrators, confirmation], [[{ company_id: 1, user_id: 7 }], 'GO LIVE mig-1']);
  });

  test('nothing opens when the import could not be paused', async () => {
    const { field, set, button, sent } = form('pause');
    set(field('accept'), { checked: true });
    set(field('separately'), { checked: true });
    set(field('reason'), { value: 'Doors open at six' });
    button.click();
    await until(() => field('status').textContent === 'Not now.');
    // The pause is the only request: the opening must not follow one that failed.
    assert.equal(sent.length, 1);
    assert.equal(button.disabled, false);
  });

  test('a pause is made once, though the opening or its own reply failed', async () => {
    // Refusing the opening leaves a pause that succeeded; refusing the pause leaves one that took
    // effect though its reply was an error. Neither may lead to a second pause.
    for (const refuse of ['open-incomplete', 'pause']) {
      const { field, set, button, sent } = form(refuse, true);
      set(field('accept'), { checked: true });
      set(field('separately'), { checked: true });
      set(field('reason'), { value: 'Doors open at six' });
      for (const times of [1, 2]) {
        button.click();
        // The button has to be free again too, or the next click would do nothing.
        await until(() => !button.disabled && sent.filter(([path]) => path === 'open-incomplete').length === times);
      }
      assert.equal(sent.filter(([path]) => path === 'pause').length, 1);
      if (refuse === 'open-incomplete')
        assert.match(field('status').textContent, /^Not now\. The import is paused at its checkpoint\./);
    }
  });
});
