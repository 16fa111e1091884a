/*
 * Runs the translation of a page through its public object, on a small document with the real
 * dictionaries. Each test opens a page with a stored language and a hash, changes the language or
 * the surface, and compares what the page then shows. Storage, hash, body classes and the
 * published Indonesian table are shared between tests, so `open` resets the first three each time.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { usePage } from '../../tools/testing/page-globals';
import { readDictionary } from './dictionary';
import { startTranslation, translation } from './i18n';

/**
 * Korean and Japanese stand between the others, so a test can tell whether they return to their
 * old places or just to the end.
 */
const SWITCHER = `<select class="language-switcher" data-no-translate>
  <option value="id">ID</option><option value="ko">한국어</option><option value="en">EN</option>
  <option value="ja">日本語</option><option value="zh-CN">中文</option>
</select>`;

describe('the language of the page', () => {
  usePage();

  // The class and the hash are reset because either can make the page count as the register, which
  // would turn Korean and Japanese into English.
  function open(body: string, stored?: string, hash = ''): void {
    localStorage.clear();
    if (stored) localStorage.setItem('zavpos_language', stored);
    location.hash = hash;
    document.body.className = '';
    document.body.innerHTML = body;
    startTranslation(readDictionary);
    // `startTranslation` itself waits for `DOMContentLoaded` before it translates, so the page is
    // translated here by hand.
    translation.apply();
  }
  const text = (selector: string) => document.querySelector(selector)!.textContent;
  const offered = () => [...document.querySelectorAll('option')].map(({ value }) => value);

  before(() => {
    globalThis.ZavPOSIndonesian = { Save: 'Simpan', Toppings: 'Topping', Topping: 'Topping' };
  });
  after(() => {
    globalThis.ZavPOSIndonesian = undefined;
  });

  test('Indonesian is the first choice; a code that is not known means English', () => {
    open('');
    assert.equal(translation.lang, 'id');
    assert.equal(document.documentElement.lang, 'id');
    assert.ok(document.body.classList.contains('language-id'));
    // Codes are looked up in a `Map`, so "constructor" finds no inherited property and becomes
    // English, just as "zh" does; only the full "zh-CN" means Chinese.
    for (const [stored, language] of Object.entries({ zh: 'en', 'ja-JP': 'ja', constructor: 'en' })) {
      open('', stored);
      assert.equal(translation.lang, language);
    }
  });

  test('an open page changes in place and back to the exact English; what merchants and people wrote stays', () => {
    // "Topping" and "Toppings" both read "Topping" in Indonesian, so the way back to English can't
    // go by the shown text alone. The blanks around the heading have to survive as well.
    const page = `<h1> Save\n </h1><img alt="Save"><p data-no-translate>Change <b title="Save">Save</b></p>
      <textarea placeholder="Save">Change</textarea><i>Topping</i><i>Toppings</i><font>Save</font>`;
    open(page, 'en');
    const english = document.body.innerHTML;
    translation.setLanguage('id');
    assert.equal(text('h1'), ' Simpan\n ');
    assert.equal(document.querySelector('img')!.alt, 'Simpan');
    assert.equal(text('p'), 'Change Save');
    assert.equal(text('font'), 'Save');
    assert.equal(text('textarea'), 'Change');
    assert.equal(document.querySelector('textarea')!.placeholder, 'Simpan');
    translation.setLanguage('en');
    assert.equal(document.body.innerHTML, english);
  });

  test('a text that was written translated finds its way to another language', () => {
    open('<p></p>', 'id');
    // The inner call gives "Simpan", and the outer one gets that as its input; the result must
    // still lead back to "Save".
    document.querySelector('p')!.textContent = translation.t(translation.t('Save'));
    translation.apply();
    translation.setLanguage('en');
    assert.equal(text('p'), 'Save');
  });

  test('what scripts have joined, or said in words of their own, follows a change of language', () => {
    globalThis.ZavPOSIndonesian = {
      ...globalThis.ZavPOSIndonesian,
      Edit: 'Ubah',
      Mon: 'Sen',
      Tue: 'Sel',
      Indonesian: 'Bahasa Indonesia',
    };
    const { t, noteSaidText } = translation;
    // Plays a script with a table of its own. Its Indonesian word is "Indonesia" where the
    // dictionary has "Bahasa Indonesia", so after a change of language only the noted table gives
    // the right answer.
    const own = (language: 'en' | 'id' | 'zh-CN') => {
      const texts = { en: 'Indonesian', id: 'Indonesia', 'zh-CN': '印尼菜' };
      noteSaidText(texts[language], code => texts[code as 'id']);
      return texts[language];
    };
    // The `b` is drawn before `own` notes its word, so it belongs to the dictionary although it
    // has the same English text.
    const write = (language: 'en' | 'id' | 'zh-CN') => {
      open('<b>Indonesian</b>', language);
      const texts = [own(language), `${t('Mon')}, ${t('Tue')} · 14:00–17:00 · ${t('No date limit')}`];
      // Mixes known pieces with a name that no table has, a figure and a leading sign. "Kopi dan
      // Roti" stands for what people wrote and has to stay the same in every language.
      texts.push(
        `${own(language)}, ${t('Wed')}`,
        `${t('Edit')} Kopi Susu`,
        `${t('Edit')} ${t('Wed')}`,
        'Kopi dan Roti',
        t(`25 ${t('Wed')}`),
        `· ${t('Cashier data updated.')}`,
      );
      document.body.insertAdjacentHTML('beforeend', texts.map(text => `<p>${text}</p>`).join(''));
      translation.apply();
    };
    const shown = () => [...document.querySelectorAll('p')].map(place => place.textContent);
    // In Chinese the comma between two translated words becomes "、", while the colons in
    // "14:00–17:00" stay, as that part has no Chinese characters.
    const expected = {
      en: [
        'Indonesian',
        'Mon, Tue · 14:00–17:00 · No date limit',
        'Indonesian, Wed',
        'Edit Kopi Susu',
        'Edit Wed',
        'Kopi dan Roti',
        '25 Wed',
        '· Cashier data updated.',
      ],
      id: [
        'Indonesia',
        'Sen, Sel · 14:00–17:00 · Tanpa batas tanggal',
        'Indonesia, Rab',
        'Ubah Kopi Susu',
        'Ubah Rab',
        'Kopi dan Roti',
        '25 Rab',
        '· Data kasir diperbarui.',
      ],
      'zh-CN': [
        '印尼菜',
        '周一、周二 · 14:00–17:00 · 无日期限制',
        '印尼菜、周三',
        '编辑 Kopi Susu',
        '编辑 周三',
        'Kopi dan Roti',
        '25 周三',
        '· 收银数据已更新。',
      ],
    };
    for (const first of ['en', 'id', 'zh-CN'] as const) {
      write(first);
      assert.deepEqual(shown(), expected[first]);
      // Ends in the language it began with, so the first wording has to come back exactly.
      // Starting from Indonesian, the first step changes nothing and must leave the page as it
      // was.
      for (const next of ['id', 'zh-CN', 'en', first] as const) {
        translation.setLanguage(next);
        assert.deepEqual(shown(), expected[next], `${first} to ${next}`);
        // The same word, put there by another screen.
        assert.notEqual(text('b'), '印尼菜');
      }
    }
  });

  test('a choice is stored and announced after the page has changed; the same choice is not announced', () => {
    open(`<p>Save</p>${SWITCHER}`, 'en');
    const heard: unknown[] = [];
    // Notes the paragraph at the moment of the event: "Simpan" there shows that the page was
    // translated before the announcement.
    const listen = (event: Event) => heard.push([(event as CustomEvent).detail, text('p')]);
    addEventListener('zavpos-language-change', listen);
    const switcher = document.querySelector('select')!;
    // The second round chooses Indonesian again; `setLanguage` then finds no change and returns
    // before the event, so one entry is expected.
    for (let times = 0; times < 2; times++) {
      switcher.value = 'id';
      switcher.dispatchEvent(new Event('change', { bubbles: true }));
    }
    removeEventListener('zavpos-language-change', listen);
    assert.deepEqual(heard, [[{ language: 'id', previousLanguage: 'en' }, 'Simpan']]);
    assert.equal(localStorage.getItem('zavpos_language'), 'id');
  });

  test('the register shows English for a language that it lacks, until another is chosen', () => {
    open(SWITCHER, 'ja', '#pos/sale');
    assert.equal(translation.lang, 'en');
    assert.deepEqual(offered(), ['id', 'en', 'zh-CN']);
    assert.equal(document.querySelector('select')!.value, 'en');
    // The page already started in English, so there was nothing to change and the stored choice is
    // not overwritten.
    assert.equal(localStorage.getItem('zavpos_language'), 'ja');
  });

  test('entering the register with Korean changes to English for good; leaving it offers Korean in its old place', () => {
    open(`<p>Save</p>${SWITCHER}`, 'ko');
    const all = offered();
    assert.equal(translation.syncSurface(), false);
    document.body.classList.add('register-mode');
    // Korean no longer fits once the class is set, so this call changes and stores the language;
    // the next one finds English and reports no change.
    assert.equal(translation.syncSurface(), true);
    assert.equal(translation.syncSurface(), false);
    assert.equal(localStorage.getItem('zavpos_language'), 'en');
    assert.equal(offered().length, 3);
    document.body.classList.remove('register-mode');
    // English fits everywhere, so the language stays, but the switchers are still brought up to
    // date.
    assert.equal(translation.syncSurface(), false);
    // From id, en, zh-CN, Korean goes back in at position 1 and then Japanese at position 3, which
    // gives the first order again.
    assert.deepEqual(offered(), all);
    assert.equal(translation.lang, 'en');
  });
});
