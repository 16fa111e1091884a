/*
 * Checks the guide data as it ships, then the search over it. The first suite holds counts, key
 * form, tag counts and text lengths to fixed bounds, so adding or dropping a guide means changing
 * the numbers here too. A table of real questions then pins which guide comes first for each, and
 * the second suite covers word matching, folding and language codes. Nearly all search checks go
 * through one helper that reduces guides to their keys.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { faqData } from './home-faq-data';

const { entries, categories, popular, languages, search, lang, categoryLabel } = faqData;
/**
 * Takes the same arguments as the search itself, so leaving out the query, topic or language tests
 * the search's own defaults.
 */
const keys = (...query: Parameters<typeof search>) => search(...query).map(({ key }) => key);

describe('the guides', () => {
  test('have the same form in every language', () => {
    const perTopic = categories.map(({ id }) => entries.filter(({ category }) => category === id).length);
    // In the order of the categories; the nine numbers add up to the 70 unique keys expected next.
    assert.deepEqual(perTopic, [5, 12, 9, 7, 6, 8, 9, 8, 6]);
    assert.equal(new Set(entries.map(({ key }) => key)).size, 70);
    for (const { key, tags, ...texts } of entries) {
      assert.match(key, /^[a-z]+(-[a-z]+)*$/);
      assert.ok(key.length <= 16, key);
      const count = tags.split(' ').length;
      assert.ok(count >= 4 && count <= 13, `${key} has ${count} tags`);
      for (const language of languages) {
        assert.equal(texts[language].steps.length, 2, key);
        // Chinese questions may end in the full-width mark, so either one counts.
        assert.match(texts[language].question, /[?？]/, key);
      }
      // Only the English steps are measured; 80 to 200 letters keeps each step a full sentence or
      // two.
      for (const step of texts.en.steps)
        assert.ok(step.length >= 80 && step.length <= 200, `${key}, ${step.length} letters: ${step}`);
    }
    // The dialog looks these keys up without checking the result, so a popular key that names no
    // guide would break it there.
    for (const key of popular) assert.ok(entries.some(guide => guide.key === key));
  });

  test('answer what people at a counter ask', () => {
    const asked: [question: string, language: string, first: string][] = [
      ['struk tidak keluar', 'id', 'print-failure'],
      ['refund', 'en', 'refund'],
      ['打折', 'zh', 'discount-all'],
      ['bon', 'id', 'print-failure'],
      ['kembalian', 'id', 'pay'],
      ['pindah meja', 'id', 'service-type'],
      ['bayar patungan', 'id', 'split'],
      ['isi saldo', 'id', 'topup'],
      ['laporan penjualan', 'id', 'sales-report'],
      ['pajak', 'id', 'tax-fee'],
      ['tutup kasir', 'id', 'shift'],
      ['stok opname', 'id', 'stock-movements'],
      ['habis', 'id', 'sold-out'],
      ['cara batal pesanan', 'id', 'cancel'],
      ['how do I split the bill', 'en', 'split'],
      ['void', 'en', 'cancel'],
      ['discount', 'en', 'discount-all'],
      ['sales report', 'en', 'sales-report'],
      ['top up', 'en', 'topup'],
      ['sold out', 'en', 'sold-out'],
      ['receipt', 'en', 'print-failure'],
      ['service charge', 'en', 'tax-fee'],
      ['退款', 'zh', 'refund'],
      ['小票打不出来', 'zh', 'print-failure'],
      ['充值', 'zh', 'topup'],
      ['换桌', 'zh', 'service-type'],
      ['销售报表', 'zh', 'sales-report'],
      ['买单', 'zh', 'pay'],
      ['折扣', 'zh', 'discount-all'],
      ['PIN', 'id', 'admin-pin'],
      ['top up', 'id', 'topup'],
      ['printer mati', 'id', 'print-failure'],
      ['cash', 'en', 'pay'],
      ['lupa password', 'id', 'sign-in'],
    ];
    // The help page keeps the guides in their places.
    for (const [question, language, first] of asked.slice(0, 3))
      assert.equal(entries.find(guide => search(question, 'all', language).includes(guide))?.key, first);
    // Here the rank counts: the expected guide has to come first, not just be found. Collecting
    // the misses before asserting shows all of them in one failure, each with the three guides
    // that came out on top.
    const wrong = asked.filter(([question, language, first]) => keys(question, 'all', language)[0] !== first);
    assert.deepEqual(
      wrong.map(([question, language]) => [question, keys(question, 'all', language).slice(0, 3)]),
      [],
    );
  });
});

describe('their search', () => {
  test('wants every word, leaves out idle ones, and looks past accents and wide letters', () => {
    assert.deepEqual(
      keys(),
      entries.map(({ key }) => key),
    );
    // A query of spaces counts as no query, so the topic alone decides and the guides keep their
    // order.
    assert.deepEqual(
      keys('  ', 'members', 'id'),
      entries.filter(e => e.category === 'members').map(e => e.key),
    );
    // One word without a match empties the result, even though "refund" alone finds guides.
    assert.deepEqual(keys('refund zebra'), []);
    assert.deepEqual(keys('refund', 'nothing'), []);
    // "how", "do", "I" and "please" drop out, which leaves the same search as "refund".
    assert.deepEqual(keys('how do I refund please'), keys('refund'));
    assert.deepEqual(keys('Ｒéfund'), keys('refund'));
    // With nothing but idle words, dropping them would leave no query, so they are kept and
    // matched.
    assert.ok(keys('how do').length > 20, 'idle words alone are searched for');
    assert.ok(keys('优惠券', 'all', 'en').includes('coupon'), 'a tag counts in every language');
    assert.ok(keys('refund', 'all', 'zh').includes('refund'), 'and so does the English question');
  });

  test('folds language codes', () => {
    // The match is case-sensitive: "ID" falls back to English, while "id-ID" is cut to "id".
    assert.deepEqual([undefined, '', 'ko', 'ID', 'id-ID', 'zh-CN'].map(lang), ['en', 'en', 'en', 'en', 'id', 'zh']);
    assert.deepEqual(
      [categoryLabel(undefined, 'id'), categoryLabel(categories[0], 'id-ID')],
      ['', 'Mulai menggunakan'],
    );
  });
});
