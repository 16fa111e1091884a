/*
 * Runs the picture gallery and the item's controls on a test page: forms are drawn into the body,
 * worked through clicks and events, and read back from the DOM, `snapshot` or `collectControls`.
 * The picture tests share `form`, `errors` and `released`, which are set afresh before each of
 * them. The tests of the controls draw their own forms.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { costMarkup, mountCostControls } from './item-cost';
import {
  collectControls,
  type EditedItem,
  mountControls,
  namesMarkup,
  saleMarkup,
  skuMarkup,
  taxMarkup,
} from './item-editor-controls';
import { cleanup, deleted, markup, mount, snapshot, uploaded } from './item-picture-gallery';

const MIB = 1024 * 1024;

function show(...parts: Markup[]): HTMLFormElement {
  draw(document.body, html`<div id="modal-root"><form>${raw(parts)}</form></div>`);
  return document.querySelector('form')!;
}

/**
 * Setting `value` from a script fires no event, so one is sent by hand. It bubbles because the
 * cost controls listen on the form, not on the field.
 */
function type(field: HTMLInputElement, value: string): void {
  field.value = value;
  field.dispatchEvent(new Event('input', { bubbles: true }));
}

describe("an item's pictures", () => {
  usePage();
  const saved = (count: number) => Array.from({ length: count }, (_, id) => ({ id: id + 1, url: `/media/${id + 1}` }));
  // The size is defined over the real one, so a picture of 8 MB needs only one byte of content.
  const picture = (name: string, size = 9, kind = 'image/png') =>
    Object.defineProperty(new File(['x'], name, { type: kind }), 'size', { value: size });
  let form: HTMLFormElement;
  let errors: string[];
  let released: string[];

  beforeEach(() => {
    [errors, released] = [[], []];
    // A URL made from the file's name lets a test tell which picture is shown and which URL was
    // released.
    mock.method(URL, 'createObjectURL', (file: File) => `blob:${file.name}`);
    mock.method(URL, 'revokeObjectURL', (url: string) => released.push(url));
    form = show(html`<input name="name" value="Es Kopi">`, markup('en', { maxImages: 9 }));
  });
  afterEach(() => mock.restoreAll());

  const open = (count: number) =>
    mount(form, { images: saved(count), maxImages: 9, onError: message => errors.push(message) });
  function choose(...files: File[]): void {
    const input = form.querySelector<HTMLInputElement>('[name="_image"]')!;
    // The property is defined on the input itself, since a script can't assign a plain array to
    // `files`. It is configurable so that a test can choose more than once.
    Object.defineProperty(input, 'files', { value: files, configurable: true });
    input.dispatchEvent(new Event('change'));
  }
  const shown = () => [...form.querySelectorAll('.gallery img')].map(image => image.getAttribute('src'));
  const press = (action: string, position = 0) =>
    form.querySelectorAll<HTMLElement>(`[data-picture-${action}]`)[position]!.click();

  test('are taken all or none, as many as there is room for', () => {
    open(9);
    press('remove');
    press('remove');
    // Nine saved pictures less two removed leave room for two. Three files are turned away
    // together, one BMP takes the PNG beside it along, and exactly 8 MB is too much while one byte
    // less passes. The accepted case comes last, because its two files stay and fill the gallery.
    const cases: [files: File[], error: RegExp | null][] = [
      [[picture('a'), picture('b'), picture('c')], /up to 9 pictures/],
      [[picture('a'), picture('b', 9, 'image/bmp')], /PNG, JPG, WebP or GIF/],
      [[picture('a', 8 * MIB)], /under 8 MB/],
      [[picture('a', 8 * MIB - 1), picture('b')], null],
    ];
    for (const [files, error] of cases) {
      // The callback given in `open` reads the variable at each call, so it writes to this new
      // array.
      errors = [];
      choose(...files);
      assert.equal(errors.length, error ? 1 : 0);
      if (error) assert.match(errors[0]!, error);
      assert.equal(snapshot(form).files.length, error ? 0 : files.length);
    }
  });

  test('leave again when they are pictures by their names alone', () => {
    open(1);
    choose(picture('note'), picture('cup'));
    // The event does not bubble, like the one a browser sends for a broken image. The gallery
    // hears it because it listens in the capture phase.
    form.querySelector('[src="blob:note"]')!.dispatchEvent(new Event('error'));
    assert.deepEqual(shown(), ['/media/1', 'blob:cup']);
    assert.match(errors.join(), /PNG, JPG, WebP or GIF/);
  });

  test('are deleted by the save, and come back until then', () => {
    open(3);
    choose(picture('new'));
    // Position 3 is the waiting file, after the three saved pictures, and its URL is released at
    // once. Position 0 then takes picture 1 and, as the cards are drawn anew, picture 2. Undo
    // brings back these two but not the file.
    press('remove', 3);
    press('remove', 0);
    press('remove', 0);
    assert.deepEqual([shown(), snapshot(form).removedIds], [['/media/3'], [1, 2]]);
    assert.deepEqual(released, ['blob:new']);
    press('undo');
    assert.deepEqual([shown(), snapshot(form).removedIds], [['/media/1', '/media/2', '/media/3'], []]);
  });

  test('are not sent twice when a later one fails', () => {
    open(2);
    press('remove');
    choose(picture('first'), picture('second'));
    // A save that stops after its first upload: picture 1 is gone, `first` has become picture 8,
    // and `second` is all that the next save finds.
    deleted(form);
    uploaded(form, snapshot(form).files[0]!, { id: 8, url: '/media/8' });
    assert.deepEqual(shown(), ['/media/2', '/media/8', 'blob:second']);
    const left = snapshot(form);
    assert.deepEqual([left.files.map(({ name }) => name), left.removedIds], [['second'], []]);
    // Only the URL of `second` is left to release here, as `uploaded` has released that of
    // `first`.
    cleanup(form);
    assert.deepEqual([released, snapshot(form).files], [['blob:first', 'blob:second'], []]);
  });

  test('fill the window, and Escape closes only them', () => {
    open(2);
    press('open', 1);
    const viewer = () => document.querySelector('.picture-viewer');
    assert.match(viewer()!.textContent!, /Es Kopi/);
    assert.equal(viewer()!.querySelector('img')!.getAttribute('src'), '/media/2');
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
    assert.equal(viewer(), null);
    assert.ok(form.isConnected);
  });
});

describe("an item's controls", () => {
  usePage();
  const parts = (record: EditedItem) => [
    namesMarkup(record, 'en'),
    saleMarkup(record),
    taxMarkup(record, 'en'),
    skuMarkup(record),
  ];

  test('say where it is sold and whether it is taxed', () => {
    // The names in `pressed` are boxes to click, each switched from the state the record gives it.
    // In the first case both places start off, so one click puts the item back on sale at that
    // place alone. In the second nothing is clicked, and the stored rules come back as they were.
    const cases: [record: EditedItem, pressed: string[], expected: object][] = [
      [
        { id: 1, is_for_sale: 0, tax_mode: 'store', menu_access_json: '{"channels":["delivery"]}' },
        ['_qr_enabled'],
        {
          is_for_sale: true,
          tax_mode: 'store',
          menu_access: { channels: ['delivery'], cashier_enabled: false, qr_enabled: true },
        },
      ],
      [
        { id: 1, is_for_sale: 0, tax_mode: 'store', menu_access_json: '{"qr_enabled":false}' },
        [],
        { is_for_sale: false, tax_mode: 'store', menu_access: { qr_enabled: false } },
      ],
      [
        { id: 1, menu_access_json: '[broken' },
        [],
        { is_for_sale: true, tax_mode: 'on', menu_access: { cashier_enabled: true, qr_enabled: true } },
      ],
      [
        { tax_mode: 'on', menu_access_json: '{"qr_enabled":false}' },
        ['_cashier_enabled', '_item_taxed'],
        { is_for_sale: false, tax_mode: 'off', menu_access: { cashier_enabled: false, qr_enabled: false } },
      ],
    ];
    // In the last case the item was on sale and its one open place is switched off, so both places
    // are stored as off. Without a tax mode, as in the third, the switch starts on and gives `on`.
    for (const [record, pressed, expected] of cases) {
      const form = show(...parts(record));
      for (const name of pressed) form.querySelector<HTMLElement>(`[name="${name}"]`)!.click();
      const { auto_generate_sku: _, ...controls } = collectControls(form, record);
      assert.deepEqual(controls, expected);
    }
  });

  test('leave the code to the service until somebody types one', () => {
    const own = { id: 4, sku: 'KOPI', auto_generate_sku: 0 as const };
    // The texts are typed one after the other into the same form, with the flag expected after
    // each. Typing the first code again brings back the first flag: false for a code of the item's
    // own, true for one the service made.
    const cases: [record: EditedItem, typed: string[], automatic: boolean[]][] = [
      [{}, ['', 'A1', ' '], [true, false, true]],
      [own, ['KOPI', 'A1', '', 'KOPI'], [false, false, true, false]],
      [{ ...own, auto_generate_sku: 1 }, ['KOPI', 'A1', 'KOPI'], [true, false, true]],
    ];
    for (const [record, typed, automatic] of cases) {
      const form = show(...parts(record));
      mountControls(form);
      const sku = form.querySelector<HTMLInputElement>('[name="sku"]')!;
      const found = typed.map(text => {
        type(sku, text);
        return collectControls(form, record).auto_generate_sku;
      });
      assert.deepEqual(found, automatic);
    }
  });

  test('follow the cost of the ingredients, and keep the typed one', () => {
    const ingredient = (id: number, cost: number) =>
      html`<input type="checkbox" class="recipe-check" data-ingredient-id="${id}" data-unit-cost="${cost}"><input class="recipe-qty" data-ingredient-id="${id}" value="2">`;
    const recipe = html`<section class="catalog-ingredient-section">${raw([ingredient(1, 12.25), ingredient(2, 4000)])}</section>`;
    const form = show(costMarkup({ cost_price: 7425 }, 'en'), recipe, html`<input class="catalog-variant-cost">`);
    mountCostControls(form, 'en');
    const cost = form.querySelector<HTMLInputElement>('[name="cost_price"]')!;
    const [first, second] = form.querySelectorAll<HTMLElement>('.recipe-check');
    const now = () => [cost.value, cost.disabled, cost.dataset['manualCost']];

    type(cost, '8.500');
    first!.click();
    // A dot groups thousands and a comma starts the decimals: 2 × 12.25 is shown as `24,5`, and
    // the typed `8.500` is kept as 8500.
    assert.deepEqual(now(), ['24,5', true, '8500']);
    assert.equal(form.querySelector<HTMLInputElement>('.catalog-variant-cost')!.disabled, true);
    second!.click();
    type(form.querySelectorAll<HTMLInputElement>('.recipe-qty')[0]!, '-3');
    // The quantity of -3 counts as 0, which leaves 2 × 4000.
    assert.deepEqual(now(), ['8.000', true, '8500']);
    first!.click();
    second!.click();
    assert.deepEqual(now(), ['8.500', false, '8500']);
  });
});
