/*
 * Feeds small lists, written as rows with tabs, to the checks of the translation lists and
 * compares the faults they report. Single lists go through faultsInList, and several at once
 * through unseenTexts, which compares them with one another.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { faultsInList, unseenTexts } from './text-faults';

describe('checking the lists of texts', () => {
  const list = (...rows: string[]) => ['English\tIndonesian\tChinese', '# Sales', ...rows, ''].join('\n');

  test('finds what gets lost when people edit a list', () => {
    const cases: [row: string, fault: string][] = [
      ['Save\tSimpan', 'Chinese is missing'],
      ['Save\tSimpan \t保存', 'a blank stands at the end'],
      ['Save\t保存\tSimpan', '"保存" belongs to another language'],
      ['Hi {name}\tHai\t{nama}，你好', '{name} got lost'],
      ['Hi {name}\tHai {nama}\t{name}，你好', '{nama} is not in the English text'],
      ['Save\tSimpan\t保存\t저장', 'more places than columns'],
      ['Wait 15 seconds\tTunggu 15 detik\t请等待', '"15" got lost'],
      ['Print 2 copies\tCetak 2 salinan\t打印', '"2" got lost'],
      ['Sign in →\tMasuk\t登录 →', '"→" got lost'],
      ['Loading…\tMemuat…\t加载中', '"…" got lost'],
      ['Saved.\tTersimpan.\t已保存', '"." got lost'],
      ['Time zone: none\tZona waktu: tidak ada\t时区: 无', '"区:" needs a full-width sign'],
      ['Print QR\tCetak QR\t打印QR', 'a blank belongs into "印Q"'],
      ['Leave Kuvo POS?\tKeluar dari POS?\t退出 Kuvo POS？', '"Kuvo POS" got lost'],
    ];
    // A row may have further faults: "{nama}" in place of "{name}" also loses "{name}".
    for (const [row, fault] of cases) assert.ok(faultsInList(list(row)).join('\n').includes(fault), fault);
    // 两 counts as the 2, and "Mon." is an abbreviation, whose full stop may go.
    const sound = [
      'Print 2 copies\tCetak 2 salinan\t打印两份',
      'Mon.\tSen.\t周一',
      '72h limit\tBatas 72 jam\t限 72 小时',
    ];
    assert.deepEqual(faultsInList(list(...sound)), []);
    assert.match(faultsInList(list('Save\tSimpan\t保存', 'Save\tSimpan\t保存'))[0]!, /^4: "Save": .* twice/);
    assert.match(faultsInList('Save\tSimpan\t保存')[0]!, /^1: the first row/);
  });

  test('finds a text that two lists say differently', () => {
    // Lists below screens/ are compared last, so main.tsv sets the wording although it comes
    // second here. The Indonesian texts agree, and patterns.tsv is left out of the comparison,
    // which leaves one fault.
    const lists = {
      'screens/floor.tsv': 'Save\tSimpan\t保存',
      'main.tsv': 'Save\tSimpan\t储存',
      'patterns.tsv': 'Save\tS\t存',
    };
    const faults = unseenTexts(new Map(Object.entries(lists).map(([file, row]) => [file, list(row)])));
    assert.deepEqual(faults, ['screens/floor.tsv: "Save" is "储存" in main.tsv; say it in one place']);
  });

  test('leaves alone what is right', () => {
    // 中文 may stand in the Indonesian column because the English text has the same characters.
    const rows = ['Chinese · 中文\tMandarin · 中文\t中文（简体）', 'Hi {name}\tHai {name}\t{name}，你好'];
    assert.deepEqual(faultsInList(list(...rows)), []);
    // With patterns the empty Chinese place is allowed, and "{state}" matches "{state:free|taken}"
    // by the name before the colon.
    assert.deepEqual(faultsInList(list('{x}, {state:free|taken}\tt({x}), t({state})\t'), true), []);
  });
});
