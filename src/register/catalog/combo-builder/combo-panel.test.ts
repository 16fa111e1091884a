/*
 * Drives the whole builder through its markup, as a cashier would: press, type, confirm, then look
 * at what the host was told. `open` mounts a builder with callbacks that write to `commits` and
 * `messages`, and the helpers find controls by their `data-` attributes. Both lists start empty
 * for each test, and the panel is taken down afterwards. Tests that need the state behind the
 * panel use the model that `open` returns.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import type { ComboBuilderOptions, ComboCommit, ComboEditor } from './builder';
import { mount } from './combo-panel';
import { catalog, lunch, rows } from './lunch-combo.fixture';

const FULL = 'Group is full. Remove a selected product before choosing another.';

describe('the combo builder', () => {
  // The button stands for what had the focus before. The section and the aside are what the
  // builder covers; the aside is inert from the start, so that the last test can see whether that
  // is kept.
  usePage('<button id="tile">Lunch</button><main><section></section><aside inert></aside></main>');
  let editor: ComboEditor;
  let commits: ComboCommit[];
  let messages: string[];

  const open = (more: Partial<ComboBuilderOptions> = {}) => {
    const container = document.querySelector('main')!;
    const built = mount({
      container,
      combo: lunch,
      catalog,
      basePrice: 50_000,
      // Goes into the same list as the errors: an empty `messages` proves both that nothing was
      // refused and that the builder wasn't closed.
      onClose: () => messages.push('closed'),
      onCommit(commit) {
        commits.push(commit);
        // Counts as taken. Only false keeps the builder open for another try.
        return undefined;
      },
      notify: message => messages.push(message),
      formatMoney: amount => `Rp${amount}`,
      ...more,
    });
    editor = built.editor;
    return built.model;
  };
  const find = <Found extends HTMLElement = HTMLInputElement>(selector: string) =>
    editor.querySelector<Found>(selector)!;
  const press = (action: string, more = '') => find(`[data-combo-action="${action}"]${more}`).click();
  const part = (name: string) => find(`[data-combo-part="${name}"]`);
  const add = (row: { id: number }) => press('add', `[data-id="${row.id}"]`);
  const edit = (row: { id: number }) => press('edit', `[data-id="${row.id}"]`);
  const tick = (selector: string) => find(`${selector}`).click();
  // Sent to whatever has the focus and bubbling up to the panel. Such an event doesn't move the
  // focus by itself, so any move that a test sees comes from the builder.
  const key = (name: string, more = {}) =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, ...more }));
  // Immediates run after the pending promise callbacks, so an approval that was just answered has
  // been dealt with by then.
  const settled = () => new Promise(setImmediate);

  beforeEach(() => {
    commits = [];
    messages = [];
  });
  afterEach(() => {
    editor.cleanUp();
    editor.remove();
  });

  test('tiles fill the groups, and the finished combo goes to the ticket once', () => {
    open();
    assert.equal(part('confirm').disabled, true);
    add(rows.rice);
    add(rows.rice);
    add(rows.noodles);
    // Rice fills both picks of Main, so the noodles are refused with a message and the tile itself
    // stays pressable.
    assert.deepEqual(messages, [FULL]);
    add(rows.sauce);
    assert.deepEqual(
      [...editor.querySelectorAll('.combo-group .badge')].map(badge => `${badge.textContent} ${badge.className}`),
      ['2 / 2 badge good', '0 / 0–2 badge good', '1 / 1–3 badge good'],
    );
    // Units, not picks: 1 tea, 2 picks of rice with 2 units each, and 1 sauce make 6.
    assert.equal(part('units').textContent, '6');
    press('step', '[data-step="1"]');
    press('label', '[data-label="2ND"]');
    part('memo').value = ' cepat ';
    part('kitchen_hold').click();
    press('confirm');
    // The second press must do nothing, or the ticket would get the combo twice.
    press('confirm');
    assert.equal(commits.length, 1);
    const { combo_selections, ...line } = commits[0]!;
    assert.deepEqual(
      combo_selections.map(({ combo_item_id, quantity }) => [combo_item_id, quantity]),
      [
        [1, 1],
        [2, 2],
        [5, 1],
      ],
    );
    // The price is for one combo: 50,000 plus 14,000 for the rice and its toppings, whatever the
    // quantity. The label is put in front of the trimmed memo.
    assert.deepEqual(line, {
      variantName: '1× Teh · 4× Nasi (Telur) · 1× Sambal',
      quantity: 2,
      unitPrice: 64_000,
      priceOverride: undefined,
      priceApprovalToken: undefined,
      comboModifierDelta: 14_000,
      notes: '[2ND] cepat',
      is_gift: false,
      is_takeaway: false,
      kitchen_hold: true,
    });
  });

  test('a component takes its choices only when they are possible', () => {
    const model = open({
      existing: { ...line, combo_selections: [{ combo_item_id: 2, quantity: 1, notes: '[1ST] x' }] },
    });
    edit(rows.rice);
    assert.equal(part('flags').hidden, true);
    // The label in front of the saved memo is shown by its own button, not in the text field.
    assert.equal(part('component-memo').value, 'x');
    // Fits by itself, but '[1ST] ' adds 6 characters: 501 is one too many. Pressing the label
    // below takes it off again and leaves 495.
    part('component-memo').value = 'y'.repeat(495);
    press('confirm');
    press('label', '[data-label="1ST"]');
    tick('[value="42"]');
    // Ticking topping 42 enabled its quantity; the fields of toppings that aren't ticked are
    // disabled and passed over.
    const quantity = find('.combo-topping fieldset:not([disabled]) input');
    quantity.value = '4';
    press('confirm');
    // Three is fine for the topping, but Main takes only two picks, so now the component's own
    // quantity is refused.
    quantity.value = '3';
    part('picks').value = '3';
    press('confirm');
    assert.deepEqual(messages, [
      'A combo component memo must be 500 characters or fewer.',
      'Invalid topping quantity',
      'Invalid quantity',
    ]);
    part('picks').value = '2';
    press('confirm');
    // Topping 41 is required and was filled in by default, as the saved line had no toppings.
    assert.deepEqual(model.selected.get(2), {
      combo_item_id: 2,
      quantity: 2,
      variant_ids: [],
      option_id: null,
      toppings: [
        { topping_id: 41, quantity: 1 },
        { topping_id: 42, quantity: 3 },
      ],
      notes: 'y'.repeat(495),
    });
    edit(rows.rice);
    press('remove');
    assert.equal(model.selected.has(2), false);
  });

  test('a component keeps what has sold out since it was chosen, also when a note is added', () => {
    const size = { item_id: 11, general_price: 1 };
    const model = open({
      catalog: {
        ...catalog,
        options: [
          { ...size, id: 52, name: 'Besar', is_for_sale: 0 },
          { ...size, id: 53, name: 'Kecil' },
        ],
        variants: [{ id: 37, item_id: 11, name: 'Pedas', is_for_sale: 0 }],
      },
      existing: {
        ...line,
        combo_selections: [
          {
            combo_item_id: 2,
            quantity: 1,
            variant_ids: [37],
            option_id: 52,
            toppings: [{ topping_id: 43, quantity: 1 }],
          },
        ],
      },
    });
    edit(rows.rice);
    // No runtime is set here, so the mark appears in English.
    const marked = [...editor.querySelectorAll('.choice')].filter(choice => /Sold out/.test(choice.textContent!));
    assert.deepEqual(
      marked.map(choice => choice.querySelector('[data-no-translate]')!.textContent),
      ['Besar', 'Pedas', 'Habis'],
    );
    part('component-memo').value = 'x';
    press('confirm');
    const { variant_ids, option_id, toppings, notes } = model.selected.get(2)!;
    // Neither the size on sale nor an empty choice may replace what was saved, although only the
    // memo was changed.
    assert.deepEqual([variant_ids, option_id, toppings.at(-1)?.topping_id, notes], [[37], 52, 43, 'x']);
  });

  test('a component that comes in one variant keeps it, and required variants are asked for', () => {
    const model = open({
      componentId: 3,
      existing: { ...line, combo_selections: [{ combo_item_id: 3, quantity: 1 }] },
    });
    const boxes = [...editor.querySelectorAll<HTMLInputElement>('.combo-options input')];
    // Size 32 is what the combo comes with: shown, but locked together with its alternative. 36
    // can be left out, hence a checkbox. 34 and 33 exclude each other, and the first is preset.
    assert.deepEqual(
      boxes.map(({ value, type, checked, disabled }) => [value, type, checked, disabled]),
      [
        ['31', 'radio', false, true],
        ['32', 'radio', true, true],
        ['36', 'checkbox', false, false],
        ['34', 'radio', true, false],
        ['33', 'radio', false, false],
      ],
    );
    // A press can't clear a required choice, so the test does it directly to reach the check on
    // confirming.
    find('[value="34"]').checked = false;
    press('confirm');
    assert.deepEqual(messages, ['Choose required variants.']);
    tick('[value="33"]');
    tick('[value="36"]');
    press('confirm');
    // Sorted first, because the order of the ids doesn't matter here.
    assert.deepEqual(model.selected.get(3)!.variant_ids.sort(), [32, 33, 36]);
  });

  test('a part comes with the first value of each group, and one that nobody has to take goes with a press', () => {
    const large = { id: 38, item_id: 10, name: 'Besar', price_delta: 5_000, is_for_sale: true };
    const model = open({ componentId: 1, catalog: { ...catalog, variants: [large] } });
    // The first round confirms the preset variant. The press at the end of each round turns it
    // over for the next: off costs 0, on again 5,000.
    for (const cost of [5_000, 0, 5_000]) {
      press('confirm');
      assert.equal(model.delta(), cost);
      edit(rows.tea);
      tick('[value="38"]');
    }
  });

  test('a price of this ticket needs an approval, and nothing else happens until it is there', async () => {
    let answer!: (approval: { token: string }) => void;
    // The promise stays open until the test calls `answer`, which holds the builder in its busy
    // state for as long as needed.
    const authorizePrice = mock.fn((_price: number) => new Promise<{ token: string }>(resolve => (answer = resolve)));
    // With the tea alone the combo is complete without a pick, so only the approval can be what
    // blocks confirming.
    open({ authorizePrice, combo: { ...lunch, items: [rows.tea] } });
    press('price');
    part('new-price').value = '-1';
    press('save-price');
    part('new-price').value = '30000';
    press('save-price');
    // The negative price was stopped before anybody was asked.
    assert.deepEqual(
      authorizePrice.mock.calls.map(call => call.arguments[0]),
      [30_000],
    );
    press('save-price');
    press('close');
    key('Escape');
    // Neither the button nor Escape closed the builder while it waited, and none of the presses
    // led to a message.
    assert.deepEqual([messages, part('confirm').disabled], [[], true]);
    answer({ token: 'ok' });
    await settled();
    assert.equal(part('price').textContent, 'Rp30000');
    part('is_gift').click();
    assert.equal(part('price').textContent, 'Rp0');
    press('confirm');
    const { unitPrice, priceOverride, priceApprovalToken } = commits[0]!;
    // A gift costs nothing, yet the approved price and its token are still handed over beside the
    // 0.
    assert.deepEqual([unitPrice, priceOverride, priceApprovalToken], [0, 30_000, 'ok']);
  });

  test('a price that was typed and not saved counts as well, but only with its approval', async () => {
    let allowed = false;
    const authorizePrice = async () => {
      if (!allowed) throw new Error('Wrong PIN');
      return { token: 'ok' };
    };
    open({ authorizePrice, combo: { ...lunch, items: [rows.tea] } });
    press('price');
    part('new-price').value = '30000';
    // Confirming asks for the approval first; when that fails, nothing is committed and the typed
    // price stays for the next try.
    press('confirm');
    await settled();
    assert.deepEqual([messages, commits], [['Wrong PIN'], []]);
    allowed = true;
    press('confirm');
    await settled();
    assert.deepEqual([commits[0]!.unitPrice, commits[0]!.priceApprovalToken], [30_000, 'ok']);
  });

  test('refusals are told, unless the approver just closed the question', async () => {
    let failure = Object.assign(new Error('Wrong PIN'), { code: 'ADMIN_APPROVAL_REFUSED' });
    // Reads `failure` at the time of the call, so giving it another value below changes the next
    // refusal.
    open({ authorizePrice: () => Promise.reject(failure), combo: { ...lunch, items: [rows.tea] } });
    press('price');
    press('save-price');
    await settled();
    failure = Object.assign(new Error('Cancelled'), { code: 'ADMIN_APPROVAL_CANCELLED' });
    press('save-price');
    await settled();
    // The cancelled question adds no message: its code is what `whileBusy` passes over. The price
    // is still the base price, as neither attempt was approved.
    assert.deepEqual(messages, ['Wrong PIN']);
    assert.equal(part('price').textContent, 'Rp50000');
  });

  test('what cannot be sold is refused, and a refused ticket can be tried again', () => {
    const combo = { ...lunch, items: [rows.tea], is_non_discounted: true };
    let sold = false;
    open({
      combo,
      available: () => sold,
      // `push` returns the new length, so the first commit is refused with false and the second is
      // taken.
      onCommit: commit => commits.push(commit) > 1,
      existing: { ...line, is_gift: true },
    });
    // The saved line was a gift, but this combo can't be one, so the mark is dropped and locked.
    assert.deepEqual([part('is_gift').checked, part('is_gift').disabled], [false, true]);
    assert.equal(find('.combo-tile').disabled, true);
    press('confirm');
    // Set past the locked control, to show that confirming checks it as well. The gift is refused
    // before the missing stock, which still applies here.
    part('is_gift').checked = true;
    press('confirm');
    part('is_gift').checked = false;
    sold = true;
    part('quantity').value = '0';
    press('confirm');
    assert.deepEqual(messages, [
      ...['Product unavailable', 'Non-discounted combos cannot be gifted.', 'Invalid quantity'],
    ]);
    assert.equal(commits.length, 0);
    // A dot separates thousands here, so this means 1000.
    part('quantity').value = '1.000';
    // Refused, taken, ignored: three presses make two commits.
    for (let times = 0; times < 3; times++) press('confirm');
    assert.deepEqual(
      commits.map(({ quantity }) => quantity),
      [1000, 1000],
    );
  });

  test('speaks the new language at once, and keeps what was chosen and typed', () => {
    open();
    add(rows.rice);
    part('memo').value = 'tanpa kacang';
    globalThis.VezERIR18a = { lang: 'id', t: String } as never;
    dispatchEvent(new Event('zavpos-language-change'));
    // Taken away at once, so that other tests stay in English. The checks below read what was
    // already drawn, which also proves that the event is handled without delay.
    globalThis.VezERIR18a = undefined as never;
    assert.match(find('[data-combo-action="close"]').getAttribute('aria-label')!, /Tutup/);
    assert.equal(part('memo').value, 'tanpa kacang');
    assert.match(editor.textContent!, /Pilih produk/);
  });

  test('covers its host, keeps the focus inside, and gives everything back', () => {
    // Collected before the builder opens, so its own panel isn't among them.
    const [covered, inert] = document.querySelectorAll<HTMLElement>('main > *');
    document.getElementById('tile')!.focus();
    open({ componentId: 1 });
    assert.deepEqual([covered!.inert, inert!.inert, editor.openedFrom?.id], [true, true, 'tile']);

    part('confirm').focus();
    // From the last control on to the first, and with Shift back again; the focus doesn't leave
    // the panel.
    key('Tab');
    assert.equal(document.activeElement, find('[data-step="-1"]'));
    key('Tab', { shiftKey: true });
    assert.equal(document.activeElement, part('confirm'));
    // The first Escape only leaves the component's choices, the second one closes the builder.
    key('Escape');
    assert.deepEqual(messages, []);
    assert.ok(editor.contains(document.activeElement));
    key('Escape');
    assert.deepEqual(messages, ['closed']);
    // Called again after the test, so a second call has to do no harm. It restores what was there
    // before instead of clearing everything: the aside stays inert.
    editor.cleanUp();
    assert.deepEqual([covered!.inert, inert!.inert], [false, true]);
  });
});

/**
 * A saved line to which tests add their selections. It may stand below `describe` because only the
 * test bodies read it; code directly in the `describe` body would run before it is set.
 */
const line = { combo_id: 7, name: 'Makan siang', quantity: 1, unitPrice: 50_000 };
