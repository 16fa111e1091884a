/*
 * Runs the menu settings page and the cover editor on a simulated page, with canned replies in
 * place of the service. The setup fills the globals through which the settings page reaches its
 * cover editor and outlet panel, so it has to come before any render. One test follows typed text
 * through a logo removal and two attempts to save; another loses the reply to an upload and saves
 * again.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { draw, html } from '../../../shared/page/html';
import type { CustomerMenuProfile } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { bindColourPickers, field as colourField, normalize } from './color-picker';
import { mount as mountCover } from './customer-cover-editor';
import { renderCustomerMenuSettings } from './customer-menu-settings';

/**
 * A fixed wait of 10 ms that lets pending replies and short timers run. It checks no condition, so
 * slower work would need a longer one.
 */
const settled = () => new Promise(done => setTimeout(done, 10));

describe("the look of an outlet's menu", () => {
  usePage(MAIN_PAGE);
  beforeEach(() => {
    connectSubsystems();
    globalThis.NalvoColorPicker = { normalize, field: colourField };
    globalThis.NalvoCustomerCover = { mount: mountCover };
    // The outlet panel is replaced by one that mounts nothing, because these tests look only at
    // what stands around it.
    globalThis.NalvoOnlineOutlet = { mount: async () => undefined } as never;
    draw($('#app-shell')!, html`<section id="settings-panel"></section>`);
    const permissions = { settings: { update: true }, stores: { update: true } };
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, cache: {} });
  });
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  test('colours are read as people write them', () => {
    // The hash is optional, outer spaces are dropped and three digits are doubled, so '#abc'
    // becomes '#AABBCC'. Five digits, two hashes or no text at all give null.
    const cases = {
      '#abc': '#AABBCC',
      '0875bb': '#0875BB',
      ' #fff ': '#FFFFFF',
      '##FFFFFF': null,
      '#12345': null,
      '': null,
    };
    for (const [text, colour] of Object.entries(cases)) assert.equal(normalize(text), colour, text);
  });

  test('a typed title outlives a removed logo, and a wrong colour stops the save', async t => {
    const profile = { primary_color: '#111111', hero_title_en: 'Old', logo_scope: 'store' };
    const sent = answerRequests(
      t,
      {
        'PUT /api/customer-menu-profile': { data: {} },
        'DELETE /api/branding/logo/3': () => new Response(null, { status: 204 }),
      },
      {
        'GET /api/customer-menu-profile': { data: { profile } },
        'GET /api/branding': { data: { company: null, store: { id: 3, url: '/brand-media/3' } } },
        'GET /api/store-qr': Response.json({ error: { message: 'No address.' } }, { status: 422 }),
        'GET /api/online-outlets/7': { data: { rules: {}, tables: [], photos: [] } },
      },
    );
    bindColourPickers(document);
    await renderCustomerMenuSettings();
    // The QR request was answered with 422, and the page still has to be drawn, with a retry
    // button in that one card.
    assert.ok($('[data-retry-qr]'));
    const title = $<HTMLTextAreaElement>('[name="hero_title_en"]')!;
    title.value = 'Baru';
    $('[data-remove-brand-logo]')!.click();
    $('[data-answer="yes"]')!.click();
    await settled();
    // The very same text area must still be in the document. Had the removal redrawn the whole
    // page, this element would be detached and 'Baru' lost.
    assert.deepEqual([toasts(), title.isConnected], [['Logo removed.'], true]);

    const hex = $<HTMLInputElement>('[data-hex]')!;
    const type = (value: string) => {
      hex.value = value;
      // The event has to bubble, since the colour pickers were bound on the document and the
      // preview listens on the form.
      hex.dispatchEvent(new Event('input', { bubbles: true }));
    };
    const submit = async () => {
      $('#customer-menu-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
      await settled();
    };
    type('#12');
    await submit();
    // '#12' is no colour, so the submit must not lead to a PUT.
    assert.equal(sent.filter(({ request }) => request.startsWith('PUT')).length, 0);
    type('#abc');
    await submit();
    const { profile: saved } = sent.at(-1)!.body as { profile: CustomerMenuProfile };
    // The colour arrives in lower case here, although normalize itself answers in upper case. No
    // cover was chosen, hence the null.
    assert.deepEqual([saved.hero_title_en, saved.primary_color, saved.cover_photo_id], ['Baru', '#aabbcc', null]);
  });

  test('a cover picture whose reply got lost is stored once', async t => {
    const photos = [{ id: 1, url: '/1', alt_text: '' }];
    let uploads = 0;
    let isLineDown = false;
    const api = async (_address: string, { method = 'GET' } = {}) => {
      // The existing picture has id 1, so the first upload is stored with id 2 and a needless
      // second one would get id 3.
      if (method === 'POST') photos.push({ id: 1 + ++uploads, url: '/new', alt_text: '' });
      // Set after the picture is stored and before the reply, so the POST takes effect and still
      // fails for the caller. Later requests fail too, until the test puts the line back up.
      isLineDown ||= method === 'POST';
      if (isLineDown) throw new TypeError('Failed to fetch');
      return { data: { photos } };
    };
    const host = $('#settings-panel')!;
    const page = { host, storeId: 7, profile: {}, editable: true, toast: () => undefined, onChange: () => undefined };
    const cover = mountCover({ ...page, api: api as never });
    await settled();
    const { Image } = globalThis;
    t.after(() => Object.assign(globalThis, { Image }));
    globalThis.Image = class {
      onload = () => undefined;
      set src(_url: string) {
        // Calling onload on a later turn also serves code that assigns its handler after src.
        setTimeout(() => this.onload());
      }
    } as never;
    const chooser = $<HTMLInputElement>('input[type="file"]', host)!;
    // The input's own files property takes nothing but a FileList, so it is covered by a plain
    // array.
    Object.defineProperty(chooser, 'files', { value: [new File(['x'], 'a.png', { type: 'image/png' })] });
    chooser.dispatchEvent(new Event('change', { bubbles: true }));
    await settled();
    await assert.rejects(cover.prepareSave());
    isLineDown = false;
    await cover.prepareSave();
    // The second attempt must find picture 2 among the stored ones instead of sending it again:
    // one upload, and its id in the profile.
    assert.deepEqual([uploads, cover.profile().cover_photo_id], [1, 2]);
  });
});
