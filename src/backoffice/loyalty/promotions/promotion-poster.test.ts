/*
 * Checks the poster's wording, its schedule, and how it treats long or odd input. Most wording
 * checks draw a whole poster and read the text elements back in drawing order, so they cover the
 * choice of text, the figures and the line breaks together. The rest call the schedule,
 * line-breaking, file name and print page functions directly.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Window } from 'happy-dom';
import { brokenLines, type PosterPromotion, posterSchedule, posterSvg } from './promotion-poster';
import { posterPage, slugOf } from './promotion-poster-dialog';

/**
 * The title element is not matched, so the headline comes first. Non-breaking blanks, which hold
 * "Rp" to its number, become plain ones to keep the expected texts readable.
 */
const texts = (promotion: PosterPromotion, language = 'en', more = {}) =>
  [
    ...posterSvg({ promotion: promotion as never, store: {}, company: {}, ...more }, { language }).matchAll(
      /<text[^>]*>([^<]*)</g,
    ),
  ].map(([, text]) => text!.replaceAll('\u00a0', ' '));

test('a poster names the offer, its condition and its limits', () => {
  const minimum = { marketing_plan: 'minimum_purchase', discount_type: 'fixed', value: 20_000, minimum_spend: 200_000 };
  const cases: [PosterPromotion, string, string[]][] = [
    [{ value: '' }, 'en', ['% OFF', 'Spend to enjoy % OFF']],
    [{ value: '', discount_type: 'fixed' }, 'en', ['Rp OFF', 'Spend to enjoy Rp OFF']],
    [{ value: 100_000, discount_type: 'fixed' }, 'en', ['Rp 100.000 OFF', 'Spend to enjoy Rp 100.000 OFF']],
    [{ value: '' }, 'zh-CN', ['减免%', '请填写优惠金额及消费条件以查看预览。']],
    [
      { ...minimum, minimum_repeat: 1 },
      'id',
      ['Potongan Rp 20.000', 'Setiap belanja Rp 200.000, potongan', 'Rp 20.000'],
    ],
    [{ name: 'Happy Hour', value: 20 }, 'en', ['20% OFF', 'Happy Hour', 'Spend to enjoy 20% OFF', 'All Week.']],
    [{ marketing_plan: 'buy_x_get_y', buy_quantity: 2 }, 'zh-CN', ['买2赠1', '赠品为符合条件的最低价商品']],
    [
      { value: 5, max_discount: 9_000, enabled: 0 },
      'en',
      ['5% OFF', 'Spend to enjoy 5% OFF', 'Maximum discount Rp 9.000 · Promotion paused'],
    ],
  ];
  // Compares the leading texts alone, so a case need not list the days, time and outlet that
  // follow.
  for (const [promotion, language, expected] of cases)
    assert.deepEqual(texts(promotion, language).slice(0, expected.length), expected);
  // These offers have no name, so index 1 is the condition, right after the headline.
  const nth = (nth_quantity: number) => texts({ marketing_plan: 'nth_item_percentage', value: 5, nth_quantity })[1];
  const numbers = [1, 2, 3, 4, 11, 12, 13, 21, 22, 23, 111];
  const suffixes = numbers.map(number => /\d(st|nd|rd|th) /.exec(nth(number)!)![1]);
  assert.equal(suffixes.join(' '), 'st nd rd th th th th st nd rd th');
});

test('a poster says when the offer holds', () => {
  const days = (weekdays: PosterPromotion['weekdays']) => posterSchedule({ weekdays }).days;
  assert.deepEqual(
    [days(undefined), days('0,1,2,3,4,5,6'), days([1, 3, 5]), days('1,3,5'), days([]), days('')],
    ['All Week.', 'All Week.', 'Mon, Wed, Fri', 'Mon, Wed, Fri', 'Choose promotion days', 'Choose promotion days'],
  );
  const end = { valid_to: Date.parse('2026-03-01T23:59:59+07:00') };
  assert.equal(posterSchedule(end).dates, 'Now - 01/03/2026');
  // The offer runs past midnight: its end at 02:00 on 2 March belongs to the evening of 1 March,
  // and that is the day expected.
  const night = { start_time: '20:00', end_time: '02:00', valid_to: Date.parse('2026-03-02T02:00:59+07:00') };
  assert.equal(posterSchedule(night).dates, 'Now - 01/03/2026');
  assert.equal(posterSchedule({ valid_from: '2026-03-01' }, {}, 'id').dates, '01/03/2026 - Tanpa tanggal akhir');
});

test('a poster cuts what is too long, and lets nothing strange in', () => {
  assert.deepEqual(brokenLines('one two three', 13), ['one two three']);
  // The last blank within reach is at 7, more than half of 9, so the first line ends there. The
  // remainder is cut to 8 letters and the mark.
  assert.deepEqual(brokenLines('one two three four five six', 9), ['one two', 'three fo…']);
  // Long enough to be shortened where the outlet is shown, while the drawing's title holds it in
  // full.
  const store = { name: `<b>${'x'.repeat(40)}` };
  const drawn = posterSvg({ promotion: {}, store, company: {}, qr_data_url: 'data:image/png;base64,AA"onload=' });
  assert.ok(!drawn.includes('<b>') && !drawn.includes('onload') && drawn.includes('Loading QR…'));
  // The vertical tab, the lone half of a surrogate pair and U+FFFF each turn into a blank; the
  // complete emoji stays.
  assert.ok(
    texts({}, 'en', { store: { name: 'Kopi\u000bSenja \ud83d\u{1f600}\uffff' } }).includes('Kopi Senja  \u{1f600} '),
  );
  // Read as XML, which is stricter than HTML about namespaces and unclosed elements.
  const file = new new Window().DOMParser().parseFromString(drawn, 'image/svg+xml');
  assert.equal(file.documentElement.localName, 'svg', 'stands by itself');
  assert.match(posterPage('</title><script>', drawn), /<title>&lt;\/title&gt;/);
  assert.deepEqual(['Weekend Deal! 50%', '★'].map(slugOf), ['weekend-deal-50', 'poster']);
});
