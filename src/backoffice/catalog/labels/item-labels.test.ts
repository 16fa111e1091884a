import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { until } from '../../../../tools/testing/until';
import { draw, html, raw } from '../../../shared/page/html';
import type { ItemLabel } from '../catalog-records';
import { labelPresets } from './item-label-presets';
import { markup, mount } from './item-labels';

describe('the labels of an item', () => {
  usePage();
  const many = (count: number): ItemLabel[] =>
    Array.from({ length: count }, (_, index) => ({ key: `own-${index}`, name: `Label ${index}` }));
  // The marker `preset` is added here because the list itself lacks it; without it the editor
  // would not translate the titles.
  const presets = labelPresets.map(label => ({ ...label, preset: true }));
  let errors: string[];
  /** What the service answers to each new label. */
  let answers: (() => unknown)[];
  let sent: FormData[];

  beforeEach(() => {
    // Each test starts with empty lists, so replies and requests don't leak into the next one.
    [errors, answers, sent] = [[], [], []];
    mock.method(URL, 'createObjectURL', () => 'blob:1');
    mock.method(URL, 'revokeObjectURL', () => {});
  });
  afterEach(() => {
    mock.restoreAll();
    globalThis.VezERIR18a = undefined as never;
  });

  function open(labels_json: string, labels: ItemLabel[] = presets): void {
    draw(document.body, html`<div id="modal-root"><form>${raw(markup({ labels_json }))}</form></div>`);
    mount(document.querySelector('form')!, {
      labels,
      storeId: 7,
      onError: message => errors.push(message),
      api: (async (_: string, options?: { body: FormData }) => {
        // A call without options asks for the list of labels; one with options sends a new label.
        if (!options) return { data: presets };
        sent.push(options.body);
        // Each request uses up one answer, in order. The answer is a function so that it can also
        // throw.
        return answers.shift()!();
      }) as never,
    });
  }
  const $ = (selector: string) => document.querySelector<HTMLInputElement>(selector)!;
  const stored = () => $('[name="labels_json"]').value;
  // A chip holds the picture, the title and the remove button, so the title is child 1.
  const chips = () => [...document.querySelectorAll('.chip')].map(chip => chip.children[1]!.textContent);
  // Expects the list to be closed. A successful choice closes it again, so calls can follow one
  // another.
  const tick = (key: string) => {
    $('[data-labels-toggle]').click();
    $(`.label-choices [value="${key}"]`).click();
  };

  test('are kept in the order in which they were chosen', () => {
    // No label has the key "gone". It must stay in the stored value all the same, though it gets
    // no chip.
    open('["gone"]');
    tick('spicy');
    tick('nut');
    $('[data-remove-label="spicy"]').click();
    // Removed and chosen again, "spicy" moves from before "nut" to the end.
    tick('spicy');
    assert.equal(stored(), '["gone","nut","spicy"]');
    assert.deepEqual(chips(), ['Nut', 'Spicy']);
    assert.equal($('.label-choices').hidden, true);

    $('[data-labels-toggle]').click();
    const key = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
    $('[data-labels-toggle]').dispatchEvent(key);
    // The prevented default shows that the editor took the key for itself.
    assert.deepEqual([$('.label-choices').hidden, key.defaultPrevented], [true, true]);

    globalThis.VezERIR18a = { lang: 'id' } as never;
    // The chips must change their words without a new mount.
    dispatchEvent(new Event('zavpos-language-change'));
    assert.deepEqual(chips(), ['Kacang', 'Pedas']);
    // A value that isn't JSON counts as an empty list, and the first choice replaces it.
    open('no list');
    tick('nut');
    assert.equal(stored(), '["nut"]');
  });

  test('are twenty at most', () => {
    // The keys run from own-0 to own-19 for the chosen twenty; own-20 is the one too many.
    const labels = many(21);
    const twenty = JSON.stringify(labels.slice(0, 20).map(({ key }) => key));
    open(twenty, labels);
    tick('own-20');
    $('[data-new-label]').click();
    assert.equal(stored(), twenty);
    // One message comes from the tick and one from the button for a new label, which opens no
    // dialog.
    assert.deepEqual(errors, ['Choose no more than 20 labels.', 'Choose no more than 20 labels.']);
    assert.equal($('[role="dialog"]'), null);
  });

  test("of the outlet's own are made once, and chosen", async () => {
    open('[]');
    $('[data-new-label]').click();
    const submit = () => $('#item-label-form').dispatchEvent(new Event('submit', { cancelable: true }));
    const failure = () => $('.form-failure').textContent;
    // The name is still empty, so nothing may be sent.
    submit();
    assert.equal(sent.length, 0);

    const choose = (size: number) => {
      // The size is only claimed, which saves making a file of 3 MB.
      const file = Object.defineProperty(new File(['x'], 'a.png', { type: 'image/png' }), 'size', { value: size });
      // A script can't put a plain array into `files`, so the property is redefined;
      // `configurable` lets the second call do it again.
      Object.defineProperty($('[name="image"]'), 'files', { value: [file], configurable: true });
      $('[name="image"]').dispatchEvent(new Event('change'));
    };
    choose(3 * 1024 * 1024 + 1);
    assert.match(failure()!, /up to 3 MB/);
    choose(3 * 1024 * 1024);
    assert.equal(failure(), '');

    $('[name="name"]').value = ' Halal ';
    // The first attempt fails with an empty message, which must bring up the general text. The
    // second succeeds.
    answers = [
      () => {
        throw new Error('');
      },
      () => ({ data: { key: 'own-1', name: 'Halal' } }),
    ];
    submit();
    // The dialog is locked by now, so this press must not use up the second answer.
    submit();
    await until(() => !!failure());
    assert.equal(failure(), 'Could not save the label. Try again.');
    submit();
    await until(() => !$('[role="dialog"]'));
    // Three presses made two requests, and the spaces around the name are gone.
    assert.deepEqual([sent.length, sent[1]!.get('name'), stored(), chips()], [2, 'Halal', '["own-1"]', ['Halal']]);
  });
});
