/*
 * Checks the guest page's outlet face on the body of the real customer-menu.html. A small helper
 * builds replies, applyCustomerBranding or a neighbouring function is run on them, and the
 * assertions read the resulting elements. The store info script is imported for its effect: it
 * sets the global without which applyCustomerStoreInfo returns at once. The state and visit
 * objects are shared between tests, so what a test puts there can reach the next one.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { Channel, CustomerMenuProfile, OrderingRules, PublicMenuReply } from '../../shared/records';
import { orderClosed, tellClosed } from '../availability/ordering-availability';
import { closeModal } from '../frame/menu-dialog';
import { state } from '../frame/menu-state';
import { visit } from '../frame/visit';
import '../online-order/customer-online-order.script';
import '../store-info/customer-store-info.script';
import { followLivePreview } from './live-preview';
import { updatePublicMetadata } from './page-metadata';
import { applyCustomerBranding } from './shop-branding';

/**
 * The path is relative, so the tests have to be started from the project's root.
 */
const page = readFileSync('src/customer/customer-menu.html', 'utf8');
/**
 * The given fields are spread last and replace whole entries: a store of only a name has no
 * address or phone left. The cast allows such partial replies.
 */
const menu = (fields: Partial<PublicMenuReply> = {}, profile: Partial<CustomerMenuProfile> = {}) =>
  ({
    store: { name: 'Menteng', address: 'Jl. Melati 12', phone: '+62 21-555' },
    company: { brand_name: 'Kopi' },
    items: [],
    combos: [],
    categories: [],
    ordering_rules: {},
    customer_menu: profile,
    ...fields,
  }) as unknown as PublicMenuReply;

describe('the face of an outlet', () => {
  // The s flag lets the dot run across line breaks. The body tag must have no attributes, or the
  // match is null and the suite fails here.
  usePage(/<body>(.*)<\/body>/s.exec(page)![1]);
  const text = (id: string) => document.getElementById(id)!.textContent;
  const isHidden = (id: string) => document.getElementById(id)!.hidden;
  // Stands in for the page's language object. Its t is String, which returns texts unchanged, so
  // the expected words are English in each language; setLanguage is speak itself, so a language
  // change can be read back from lang.
  const speak = (lang: string) => Object.assign(globalThis, { VezERIR18a: { lang, t: String, setLanguage: speak } });
  beforeEach(() => speak('en'));
  afterEach(() => {
    state.data = null;
    Reflect.deleteProperty(globalThis, 'VezERIR18a');
  });

  test('has its words in the language of the page, or in English', () => {
    // The doubled {company} shows that each occurrence is replaced, and the empty Indonesian title
    // that an empty text falls back to English as a missing one does. The about text exists in
    // Japanese only, so the other languages get the page's standard sentence.
    const profile = { hero_title_en: '{store} by {company}{company}', hero_title_id: '', hero_text_ja: 'コーヒー' };
    const cases: [lang: string, title: string, about: string][] = [
      ['en', 'Menteng by KopiKopi', 'Choose your favourites and send the order to the store.'],
      ['id', 'Menteng by KopiKopi', 'Choose your favourites and send the order to the store.'],
      ['ja', 'Menteng by KopiKopi', 'コーヒー'],
    ];
    for (const [lang, title, about] of cases) {
      speak(lang);
      applyCustomerBranding(menu({}, profile));
      assert.deepEqual([text('guest-store'), text('guest-address'), text('guest-hero-kicker')], [title, about, 'Kopi']);
    }
  });

  test('has its colours, names, logo and cover, as far as it has them', () => {
    const root = document.documentElement;
    const logo = { url: '/logo.png' };
    // 'url(x)' is no colour, so --shop-action must get no inline value, while the valid primary
    // colour is kept as written.
    const profile = { primary_color: '#112233', accent_color: 'url(x)', card_style: 'square', show_store_name: true };
    applyCustomerBranding(
      menu({ branding: { logo } }, { ...profile, cover_image_url: '/a"b.png' } as CustomerMenuProfile),
    );
    assert.deepEqual(
      ['primary', 'action'].map(name => root.style.getPropertyValue(`--shop-${name}`)),
      ['#112233', ''],
    );
    assert.ok(root.classList.contains('square-cards'));
    // show_company_name is missing and counts as off; show_store_name is true.
    assert.deepEqual([isHidden('guest-company-name'), isHidden('guest-header-store')], [true, false]);
    assert.deepEqual([isHidden('guest-brand-logo'), isHidden('guest-brand-monogram')], [false, true]);
    assert.match(document.getElementById('guest-cover')!.style.backgroundImage, /a%22b\.png/);

    // A second, barer reply on the same page: the colour and cover of the first must be gone, and
    // the monogram comes from the trimmed name.
    applyCustomerBranding(menu({ store: { name: ' teras' } }));
    assert.deepEqual([text('guest-brand-monogram'), text('guest-profile-monogram')], ['T', 'T']);
    assert.equal(root.style.getPropertyValue('--shop-primary'), '');
    assert.equal(document.getElementById('guest-cover')!.style.backgroundImage, '');
  });

  test('offers only what can be done there', () => {
    const shown = (fields: Partial<PublicMenuReply>) => {
      // availableOrderChannels is called without the reply, so the same menu is placed in the
      // state before branding.
      state.data = menu(fields);
      applyCustomerBranding(state.data);
      const buttons = [...document.querySelectorAll<HTMLElement>('[data-customer-action]')];
      return buttons.filter(button => !button.hidden).map(button => button.dataset['customerAction']);
    };
    // The table makes the guest seated: ordering stays on offer although dine-in is disabled, and
    // the takeaway and delivery button goes.
    const rules = { dine_in_enabled: false, queue: { active: true }, reservation: { active: true } };
    assert.deepEqual(shown({ ordering_rules: rules, table: { name: 'A3' } as never }), ['queue', 'reserve', 'order']);
    const links = [...document.querySelectorAll('#guest-store-contacts a')].map(link => link.getAttribute('href'));
    assert.match(links[0]!, /\?api=1&query=Jl\.%20Melati%2012$/);
    // '+62 21-555' loses its space and hyphen.
    assert.equal(links[1], 'tel:+6221555');
  });

  test('tells visitors which ways to order are open, and nothing of those that it lacks', () => {
    const closed = { outlet: { open_now: false }, delivery: { active: true, open_now: false } };
    // Closes all three ways; each case spreads its own openings after it, and the later value
    // wins.
    const off = { dine_in_enabled: false, pickup_enabled: false, delivery: { active: false } };
    const [pickup, delivery] = [{ pickup_enabled: true }, { delivery: { active: true, open_now: true } }];
    // The status is the first word of the takeaway status line, the notice the first word of the
    // dialog's title, and an empty string means that there is none. With takeaway closed but
    // delivery open there is a status and no notice. A delivery that is active but not open now
    // keeps its button.
    const cases: [OrderingRules, actions: string[], status: string, notice: string][] = [
      [{ ...off, dine_in_enabled: true }, ['Dine in'], '', ''],
      [{ ...off, ...pickup }, ['Pickup'], '', ''],
      [{ ...off, ...delivery }, ['Delivery'], '', ''],
      [{ ...off, ...pickup, dine_in_enabled: true }, ['Dine in', 'Pickup'], '', ''],
      [{ ...off, ...delivery, dine_in_enabled: true }, ['Dine in', 'Delivery'], '', ''],
      [{ ...off, ...pickup, ...delivery }, ['Takeaway / Delivery'], '', ''],
      [{ ...off, ...pickup, ...delivery, outlet: { open_now: false } }, ['Takeaway / Delivery'], 'Takeaway', ''],
      [{ ...off, ...pickup, outlet: { open_now: false } }, ['Pickup'], 'Takeaway', 'Takeaway'],
      [{ ...off, ...closed }, ['Delivery'], 'Delivery', 'Delivery'],
    ];
    for (const [ordering_rules, actions, status, notice] of cases) {
      state.data = menu({ ordering_rules });
      applyCustomerBranding(state.data);
      const buttons = [...document.querySelectorAll<HTMLElement>('[data-customer-action]')];
      assert.deepEqual(
        buttons.filter(button => !button.hidden).map(button => button.textContent),
        actions,
      );
      assert.equal(document.getElementById('guest-takeaway-closed')?.textContent?.split(' ')[0] ?? '', status);
      tellClosed();
      const title = document.querySelector('#guest-modal [data-closed-notice]')?.closest('.sheet')?.querySelector('h2');
      assert.equal(title?.textContent.split(' ')[0] ?? '', notice);
      // The dialog has to be closed, or the next case would find this one's title.
      closeModal();
    }
  });

  test('is told to whoever gets its address, each time anew', () => {
    // Replaces the head with just the two elements whose attributes are checked below.
    document.head.innerHTML = '<meta property="og:description"><link rel="canonical">';
    visit.storePublicId = 'kopi & co';
    // Run twice to show that the legal links aren't doubled. The description of 250 characters is
    // cut to 200.
    for (let time = 0; time < 2; time++) updatePublicMetadata(menu({}, { hero_text_en: 'x'.repeat(250) }));
    assert.equal(document.querySelector('meta')!.getAttribute('content')!.length, 200);
    assert.equal(document.querySelector('link')!.getAttribute('href'), 'http://localhost/menu/kopi%20%26%20co');
    const query = '?store=kopi%20%26%20co&operator=Kopi';
    assert.deepEqual(
      [...document.querySelectorAll('#guest-legal a')].map(link => link.getAttribute('href')),
      [`/privacy${query}`, `/terms${query}`],
    );
  });

  test('follows the office while it is changed there, and nobody else', () => {
    followLivePreview();
    state.data = menu({}, { hero_title_en: 'Old', hero_kicker_en: 'Kept' });
    const type = 'zavpos:customer-menu-preview';
    // The origin is the page's own unless a case gives another. dispatchEvent runs the listeners
    // before it returns, so the title can be checked right after.
    const send = (data: unknown, origin = location.origin) =>
      dispatchEvent(Object.assign(new Event('message'), { data, origin }));
    const profile = { hero_title_en: 'New' };
    const title = () => state.data!.customer_menu!.hero_title_en;
    // Four messages that must change nothing: one before preview mode is on, one from another
    // origin, one without a profile and one of another type.
    send({ type, profile });
    visit.previewMode = true;
    send({ type, profile }, 'https://other.example');
    send({ type });
    send({ type: 'other', profile });
    assert.equal(title(), 'Old');
    send({ type, profile, language: 'ja' });
    // The kicker wasn't in the message and stays, so the sent profile is merged into the present
    // one and doesn't replace it.
    assert.deepEqual([title(), text('guest-store'), text('guest-hero-kicker')], ['New', 'New', 'Kept']);
    assert.equal(globalThis.VezERIR18a!.lang, 'ja');
    // visit outlives the test, so preview mode is switched off again.
    visit.previewMode = false;
  });
});

test('only what is told to be off closes a way to order', () => {
  // Missing rules leave a way open. The outlet's own closing counts for pickup but not for
  // delivery, which has its own open_now; dine-in and no channel at all aren't closed by these
  // rules.
  const cases: [Channel | null, OrderingRules, isClosed: boolean][] = [
    ['pickup', {}, false],
    ['pickup', { outlet: { open_now: false } }, true],
    ['pickup', { pickup_enabled: false }, true],
    ['pickup', { outlet: { open_now: true }, pickup_enabled: true, pickup_offline_payment: false }, true],
    ['delivery', { outlet: { open_now: false } }, false],
    ['delivery', { delivery: { open_now: false } }, true],
    ['dine_in', { outlet: { open_now: false }, dine_in_enabled: false }, false],
    [null, { outlet: { open_now: false } }, false],
  ];
  for (const [channel, ordering_rules, isClosed] of cases) {
    state.data = menu({ ordering_rules });
    assert.equal(orderClosed(channel), isClosed, `${channel} ${JSON.stringify(ordering_rules)}`);
  }
  state.data = null;
});
