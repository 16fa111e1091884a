/*
 * Runs the variant dialog in a test page against a stubbed service. The stub answers reads from a
 * table and records every other request, so the tests compare exact addresses and bodies. They
 * cover where each kind of row is saved, what a refusal leaves in the form, a lost answer, and the
 * question before a deletion. Requests, notices and the refusal are shared variables that are
 * reset before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html } from '../../../shared/page/html';
import type { Services } from '../../../shared/screen/services';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { open } from './shared-variants';

describe('a variant that items share', () => {
  usePage();
  const field = (name: string) =>
    document.querySelector<HTMLFormElement>('form')!.elements.namedItem(name) as HTMLInputElement;
  // A timer fires after the promise callbacks that are already queued, so the stub's immediate
  // answers have been worked through by then.
  const settle = () => new Promise(done => setTimeout(done));
  const save = () => {
    // A dispatched event reaches the submit handler without the browser's own validation; it is
    // cancelable so that the handler can prevent the default.
    document.querySelector('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    return settle();
  };
  // Each request but a GET, as method and path with its parsed body, including those that are then
  // refused.
  let sent: [request: string, body: unknown][];
  let notices: unknown[];
  let refusal: string;

  /** What the service has; ids as its addresses name them. */
  const records: Record<string, object> = {
    '/api/variant-groups?store_id=7': [{ name: 'Sugar' }, { name: 'Ice' }],
    '/api/resources/variants?store_id=7&shared=1': [],
    '/api/variants/definitions/3': {
      name: 'Less',
      group_name: 'Gone',
      shared_variant_id: 3,
      update_time: 50,
      expected_versions: [{ id: 8 }],
    },
    '/api/variants/8/assignments': { name: 'Less', shared_variant_id: 3 },
    '/api/variants/9/assignments': { name: '250 g', expected_versions: [1], items: [{ item_id: 4, name: 'Beans' }] },
  };
  const page = {
    storeId: 7,
    tr: String,
    modal,
    closeModal,
    // Lets the delete button be drawn for variants that exist.
    can: () => true,
    toast: (message: unknown) => void notices.push(message),
    onSaved: () => notices.push('read again'),
    api: (async (path: string, { method = 'GET', body }: { method?: string; body?: string } = {}) => {
      if (method === 'GET') return { data: records[path] };
      // Recorded before the refusal is thrown, so a failed attempt leaves a trace too.
      sent.push([`${method} ${path}`, body && JSON.parse(body)]);
      if (refusal) throw new Error(refusal);
      return { data: {} };
    }) as Services['api'],
  };

  beforeEach(() => {
    [sent, notices, refusal] = [[], [], ''];
    draw(document.body, html`<div id="modal-root"></div>`);
  });

  test('each row is saved where it belongs, with the versions that were read', async () => {
    const names = { name: 'Half', bilingual_name: '半糖', group_name: 'Sugar' };
    const versions = { expected_update_time: 50, expected_versions: [{ id: 8 }] };
    // Row 8 is an assignment that names definition 3, so it must end in the same request as row
    // -3. Row 9 has no definition and keeps its own address, with its item cut down to the id.
    const cases: [id: number | null, request: string, more: object][] = [
      [null, 'POST /api/variants/definitions', { store_id: 7 }],
      [-3, 'PATCH /api/variants/definitions/3', { store_id: 7, ...versions }],
      [8, 'PATCH /api/variants/definitions/3', { store_id: 7, ...versions }],
      [9, 'PUT /api/variants/9/assignments', { expected_versions: [1], items: [{ item_id: 4 }] }],
    ];
    for (const [id, request, more] of cases) {
      sent = [];
      await open({ ...page, id });
      // The spaces around the names are there to be trimmed: the expected body has "Half" and
      // "半糖".
      field('name').value = ' Half ';
      field('bilingual_name').value = '半糖 ';
      field('group_name').value = 'Sugar';
      await save();
      assert.deepEqual(sent, [[request, { ...names, ...more }]]);
      assert.equal(document.querySelector('form'), null);
    }
    // Notices pile up over all four cases, so the first two belong to the first save. They also
    // show the order: the toast, then the reading again.
    assert.deepEqual(notices.slice(0, 2), ['Variant saved.', 'read again']);
  });

  test('a refused change keeps what was typed; a deleted group can still be kept', async () => {
    await open({ ...page, id: -3 });
    const groups = [...document.querySelectorAll('option')].map(option => option.textContent);
    // "Gone" is the variant's group but not among the groups of the store, and is offered last.
    // "Category" labels the empty choice.
    assert.deepEqual(groups, ['Category', 'Sugar', 'Ice', 'Gone']);
    field('name').value = 'Half';
    refusal = 'Somebody else has changed this variant.';
    await save();
    assert.equal(document.querySelector('.form-failure')!.textContent, refusal);
    assert.equal(field('name').value, 'Half');
  });

  test('a change that got no answer is not refused as out of date by the next press', async () => {
    // Stands for the connection on reads of the definition; a PATCH loses its answer either way.
    let isReachable = true;
    let record = { name: 'Less', bilingual_name: '', group_name: 'Sugar', shared_variant_id: 3, update_time: 50 };
    const api = (async (path: string, { method = 'GET', body }: { method?: string; body?: string } = {}) => {
      // Everything but definition 3 is left to the common stub.
      if (method === 'GET' && path !== '/api/variants/definitions/3') return page.api(path);
      const { expected_update_time, ...names } = JSON.parse(body ?? '{}');
      // Plays the service's version check: a change based on 50 is refused once the record stands
      // at 60.
      if (method === 'PATCH' && expected_update_time !== record.update_time)
        throw Object.assign(new Error('Somebody else has changed this variant.'), { status: 409 });
      if (method === 'PATCH') record = { ...record, ...names, update_time: 60 };
      // Thrown after the record has been changed: the change is stored, yet the dialog sees a
      // failed request.
      if (method === 'PATCH' || !isReachable) throw new TypeError('Failed to fetch');
      return { data: record };
    }) as Services['api'];
    await open({ ...page, api, id: -3 });
    field('name').value = 'Half';
    isReachable = false;
    await save();
    assert.equal(document.querySelector('.form-failure')!.textContent, 'Failed to fetch');
    isReachable = true;
    // The form still holds version 50 while the record is at 60, so sending alone would end in a
    // 409. The dialog closes because reading the record again shows the typed names already
    // stored.
    await save();
    assert.deepEqual([record.name, !!document.querySelector('form')], ['Half', false]);
  });

  test('a deletion is asked about first', async () => {
    // The first press is answered with no, the second with yes.
    const answers = [false, true];
    let question = '';
    globalThis.confirm = (text = '') => {
      question = text;
      return answers.shift()!;
    };
    await open({ ...page, id: -3 });
    const bin = document.querySelector<HTMLButtonElement>('[data-delete]')!;
    bin.click();
    await settle();
    // A no sends nothing and gives the button back, so that it can be pressed again.
    assert.deepEqual([sent, bin.disabled], [[], false]);
    assert.ok(question.startsWith('Less\n\n'));
    bin.click();
    await settle();
    const versions = { expected_update_time: 50, expected_versions: [{ id: 8 }] };
    // The versions are those read when the dialog opened.
    assert.deepEqual(sent, [['DELETE /api/variants/definitions/3', versions]]);
    assert.deepEqual([notices, document.querySelector('form')], [['Variant deleted.', 'read again'], null]);
  });
});
