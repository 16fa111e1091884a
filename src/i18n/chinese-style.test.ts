/*
 * Compares joined texts with their finished Chinese form.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inChineseStyle } from './chinese-style';

test('texts that were put together get Chinese punctuation, and a blank beside Latin words', () => {
  // The last two pairs must stay unchanged: a date with digits beside Chinese characters, and an
  // address without any Chinese.
  const cases: [joined: string, text: string][] = [
    ['门店时区: Asia/Jakarta. 两个日期都留空', '门店时区：Asia/Jakarta。两个日期都留空'],
    ['最低订购量: 1', '最低订购量：1'],
    ['离线设备 ID:', '离线设备 ID：'],
    ['周一, 周二, 周三 · 14:00', '周一、周二、周三 · 14:00'],
    ['免费 WiFi, TV, 户外座位', '免费 WiFi、TV、户外座位'],
    ['现金: Rp5.000, QRIS: Rp1.000', '现金：Rp5.000，QRIS：Rp1.000'],
    ['B2现已占用', 'B2 现已占用'],
    ['修改Kopi Tubruk Gayo的价格', '修改 Kopi Tubruk Gayo 的价格'],
    ['2026年3月5日周四 下午2:30', '2026年3月5日周四 下午2:30'],
    ['Jl. Kemang 5, Jakarta', 'Jl. Kemang 5, Jakarta'],
  ];
  for (const [joined, text] of cases) {
    assert.equal(inChineseStyle(joined), text);
    // A finished text must pass through unchanged, so applying the style twice does no harm.
    assert.equal(inChineseStyle(text), text);
  }
});
