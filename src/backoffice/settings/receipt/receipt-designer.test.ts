/*
 * Runs the receipt designer and the logo upload against a page and a server that are both
 * simulated. Each test sets the replies, works the form as a user would, and then looks at the
 * requests that were recorded. The cases cover what a save keeps, the order of logo uploads, the
 * link between switches and print templates, and outlet details that must not be copied into the
 * receipt profile.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import type { ReceiptProfile } from '../../../print';
import { draw, html } from '../../../shared/page/html';
import type { Company } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { uploadLogo } from './logo-library';
import { renderReceiptDesigner } from './receipt-designer';

/**
 * Handlers start their requests without handing back a promise, so the tests wait 10 ms for the
 * replies and what follows them to run through.
 */
const settled = () => new Promise(done => setTimeout(done, 10));

describe('the receipt designer', () => {
  usePage(MAIN_PAGE);
  beforeEach(() => {
    connectSubsystems();
    draw($('#app-shell')!, html`<section id="settings-panel"></section>`);
    const permissions = { settings: { update: true }, stores: { update: true } };
    // Outlet 7 is the one whose record the last test changes. The two permissions matter: without
    // settings.update the form is not bound for saving, and without stores.update the logo's file
    // field is disabled.
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, cache: {} });
  });
  // The state is shared by the whole module graph, so it is emptied for whoever uses it next.
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  test('a save keeps what the form does not show, and a new logo what was typed', async t => {
    const profile = {
      layout: {
        outlet_phone: '+62 21 555',
        footer_text: 'Sampai jumpa',
        logo_scope: 'none',
        templates: { lobby: { cashier: true } },
      },
      printer: { mode: 'lan', host: '192.168.1.5' },
    };
    // The first read of the branding finds no logo, and the reads after it find the store's. The
    // last entry is never shifted out, so further reads get it again.
    const logos: object[] = [
      { company: null, store: null },
      { company: null, store: { id: 3, url: '/brand-media/3' } },
    ];
    const sent = answerRequests(
      t,
      { 'PUT /api/receipt-profile': { data: profile }, 'POST /api/branding/logo': { data: {} } },
      {
        'GET /api/receipt-profile': { data: profile },
        'GET /api/branding': () => ({ data: logos.length > 1 ? logos.shift() : logos[0] }),
      },
    );
    await renderReceiptDesigner({ id: 1, brand_name: 'Kopi Senja' } as Company);
    const field = (name: string) => $<HTMLInputElement>(`[name="${name}"]`)!;
    // The stored +62 21 555 appears without +62, which the form prints before the field.
    assert.equal(field('outlet_phone').value, '21 555');
    // The space at the end must be gone in the request. The name is typed before the logo is
    // chosen, so it would be lost if the upload drew the whole form again.
    field('outlet_name').value = 'Kopi Baru ';
    // A script cannot fill a file field with a plain array, so the property itself is replaced on
    // this element.
    Object.defineProperty(field('logo'), 'files', { value: [new File(['x'], 'logo.png', { type: 'image/png' })] });
    field('logo').dispatchEvent(new Event('change', { bubbles: true }));
    await settled();
    assert.equal($('[data-tile="logo"] img')!.getAttribute('src'), '/brand-media/3');
    $('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
    // The upload was recorded too, and the save came after it, so the last entry is the save.
    const { layout, printer } = sent.at(-1)!.body as ReceiptProfile;
    // The footer and the printer have no field in the form and must come back as stored. The
    // cashier's name is on because the lobby template says so, and the stored logo scope none has
    // become store.
    assert.deepEqual(
      [layout!.outlet_name, layout!.footer_text, layout!.logo_scope, layout!.show_cashier, printer],
      ['Kopi Baru', 'Sampai jumpa', 'store', true, profile.printer],
    );
  });

  test('a logo waits for the one before, whatever becomes of that: the last one stays', async t => {
    // Each request puts its own resolver here, so calling it answers the upload that was sent
    // last.
    let answer = (_reply: object) => {};
    const sent = answerRequests(t, { 'POST /api/branding/logo': () => new Promise<object>(done => (answer = done)) });
    const told: string[] = [];
    const choose = (name: string) =>
      uploadLogo('store', new File(['x'], name)).then(
        () => told.push(name),
        failure => told.push((failure as Error).message),
      );
    const { storeId } = state;
    // The first image is chosen for outlet 8, and outlet 7 is selected again before its request
    // goes out, since sending waits for a promise even when the chain is idle.
    state.storeId = 8;
    void choose('other outlet.png');
    state.storeId = storeId;
    for (const name of ['large.png', 'right.png']) void choose(name);
    const refused = Response.json({ error: { message: 'Too large.' } }, { status: 422 });
    for (const [before, reply] of [{ data: {} }, refused, { data: {} }].entries()) {
      await settled();
      // One request is open at a time: before the first answer 1 is sent and 0 are told, before
      // the second 2 and 1, before the third 3 and 2.
      assert.deepEqual([sent.length, told.length], [before + 1, before]);
      answer(reply);
    }
    await settled();
    assert.deepEqual(told, ['other outlet.png', 'Too large.', 'right.png']);
  });

  test('the names on a receipt are those of its print template, beside all else that is set there', async t => {
    const own = { lobby: { logo: true, store_name: true, cashier: true, font_scale: 125 }, kitchen: { memo: true } };
    // In the first case the template has both names on. In the second it names neither, which
    // counts as off although the layout's own flags are true. In the third nothing is stored, so
    // the defaults decide: store name on, cashier off until pressed.
    const cases: [stored: object | undefined, shown: boolean[], pressed: string, lobby: object][] = [
      [own, [true, true], 'show_cashier', { ...own.lobby, cashier: false }],
      [{ ...own, lobby: { logo: true } }, [false, false], 'show_store_name', { logo: true, store_name: true }],
      [undefined, [true, false], 'show_cashier', { logo: true, store_name: true, address: false, cashier: true }],
    ];
    for (const [templates, shown, pressed, lobby] of cases) {
      // Without templates the key is left out altogether, as in a profile that never had any.
      const profile = { layout: { show_store_name: true, show_cashier: true, ...(templates && { templates }) } };
      const sent = answerRequests(
        t,
        { 'PUT /api/receipt-profile': { data: profile } },
        {
          'GET /api/receipt-profile': { data: profile },
          'GET /api/branding': { data: { company: null, store: null } },
        },
      );
      await renderReceiptDesigner({ id: 1, brand_name: 'Kopi Senja' } as Company);
      const box = (name: string) => $<HTMLInputElement>(`[name="${name}"]`)!;
      assert.deepEqual([box('show_store_name').checked, box('show_cashier').checked], shown);
      box(pressed).click();
      $('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
      await settled();
      const { layout } = sent.at(-1)!.body as ReceiptProfile;
      // The lobby is compared with itself overlaid by the expected options, so options not named
      // in the case may have any value.
      assert.deepEqual(layout!.templates!.lobby, { ...layout!.templates!.lobby, ...lobby });
      // The kitchen's template must survive a change to the lobby's. In the third case its memo
      // has to be exactly false, as a missing one would not be equal.
      assert.deepEqual(layout!.templates!.kitchen?.memo, !!templates);
    }
  });

  test('what the outlet says itself is not kept for receipts, which follow when it is renamed', async t => {
    const sent = answerRequests(
      t,
      { 'PUT /api/receipt-profile': { data: {} } },
      { 'GET /api/receipt-profile': { data: {} }, 'GET /api/branding': { data: { company: null, store: null } } },
    );
    const outlet = state.boot!.stores.find(({ id }) => id === 7)!;
    Object.assign(outlet, { name: 'Kemang', address: 'Jl. Melati 1', phone: '+62 812 555' });
    await renderReceiptDesigner({ id: 1, brand_name: 'Kopi Senja' } as Company);
    // Setting the value fires no event, and none is needed: a save reads the fields themselves.
    $<HTMLInputElement>('[name="outlet_address"]')!.value = 'Jl. Mawar 2';
    $('form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
    // Name and phone were left as the outlet has them and are sent empty. The phone counts as
    // untouched although the outlet's has +62 and the field does not, because both are compared
    // without it. The address differs and is kept.
    const { outlet_name, outlet_address, outlet_phone } = (sent.at(-1)!.body as ReceiptProfile).layout!;
    assert.deepEqual([outlet_name, outlet_address, outlet_phone], ['', 'Jl. Mawar 2', '']);
  });
});
